import { execFile } from 'node:child_process'

export type Salida =
  | { readonly bien: true; readonly texto: string }
  /** `errores` is what the program wrote about it, `causa` what is known without it. */
  | { readonly bien: false; readonly errores: string; readonly causa: string }

export interface LimiteDeEjecucion {
  readonly limiteMs?: number
}

export type Ejecutar = (
  programa: string,
  argumentos: readonly string[],
  limite?: LimiteDeEjecucion,
) => Promise<Salida>

/** Runs a program out of sight. Its arguments reach it as they are: no shell reads them. */
export const ejecutar: Ejecutar = (programa, argumentos, { limiteMs = 0 } = {}) =>
  new Promise((resolver) => {
    execFile(programa, argumentos, { timeout: limiteMs, windowsHide: true }, (error, texto, errores) => {
      if (!error) resolver({ bien: true, texto })
      else resolver({ bien: false, errores, causa: describir(error, programa, limiteMs) })
    })
  })

/** Node's own message repeats the whole command line, paths included. */
function describir(
  { killed, code }: { killed?: boolean; code?: unknown },
  programa: string,
  limiteMs: number,
): string {
  if (killed) return `${programa} no terminó en ${limiteMs / 1000} segundos.`
  return typeof code === 'number'
    ? `${programa} terminó con el código ${code}.`
    : `${programa} no se pudo abrir.`
}
