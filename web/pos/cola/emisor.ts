import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'

/** What became of sending one operation. */
export type ResultadoEnvio =
  /** Accepted; `ids` are those that the backend gave in place of the device's. */
  | { readonly tipo: 'ok'; readonly ids?: Readonly<Record<string, string>> }
  /** Nobody answered, or somebody who cannot: the same sending may work later. */
  | { readonly tipo: 'red'; readonly error: string }
  /** A person has to look at it. `pista` is the backend's own name for the reason, where something can be done about it. */
  | { readonly tipo: 'rechazo'; readonly error: string; readonly pista?: string | null }
  /** The backend takes no PINs for a while. */
  | { readonly tipo: 'esperar'; readonly error: string; readonly esperaMs: number }

export interface EmisorCola {
  enviar(op: OperacionCola): Promise<ResultadoEnvio>
  /**
   * Leaves a refusal on the branch's record and gives its id; it throws when the backend cannot be reached. `capturo` is the
   * person who did it, where that is somebody else.
   */
  registrarConflicto(op: OperacionCola, mensaje: string, capturo?: string): Promise<string | null>
  /** The backend answered, whatever it said. */
  alTenerExito?(): void
  alFallarRed?(): void
}
