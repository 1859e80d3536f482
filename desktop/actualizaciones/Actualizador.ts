/** Reads the feed, downloads, verifies and installs. */
export interface Actualizador {
  configurar(ajustes: AjustesDeActualizador): void
  /** Calls `oyente` once an update is downloaded and proven to be the publisher's. */
  alDescargar(oyente: (version: string) => void): void
  alFallar(oyente: (causa: Error) => void): void
  buscar(): Promise<void>
  /** Ends the app, installs without a word, and starts it again. */
  instalarYReiniciar(): void
}

export interface AjustesDeActualizador {
  readonly carpeta: string
  readonly descargarSola: boolean
  readonly instalarAlSalir: boolean
  readonly permitirAnteriores: boolean
  readonly permitirPreliminares: boolean
  /** Refuses the small installers that fetch the rest while they install. */
  readonly soloInstaladorCompleto: boolean
  readonly registro: Registro
}

export type Registro = Pick<Console, 'info' | 'warn' | 'error'>
