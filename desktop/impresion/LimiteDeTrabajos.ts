const MAX_TRABAJOS = 60
const VENTANA_TRABAJOS_MS = 10_000

/** Keeps a page that has gone wild from emptying the paper of every printer. */
export class LimiteDeTrabajos {
  /** When the latest jobs were accepted, by `performance.now()`, which no change of the computer's clock moves. */
  #trabajos: number[] = []

  contarTrabajo(): void {
    const ahora = performance.now()
    this.#trabajos = this.#trabajos.filter((cuando) => ahora - cuando < VENTANA_TRABAJOS_MS)
    if (this.#trabajos.length >= MAX_TRABAJOS) {
      throw new Error('Demasiadas impresiones seguidas; espera unos segundos.')
    }
    this.#trabajos.push(ahora)
  }
}
