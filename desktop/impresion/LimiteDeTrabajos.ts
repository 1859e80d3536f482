const MAX_TRABAJOS = 60
const VENTANA_TRABAJOS_MS = 10_000

/** Keeps a page that has gone wild from emptying the paper of every printer. */
export class LimiteDeTrabajos {
  /** When the latest jobs were accepted, on the clock that nobody sets. */
  #aceptados: number[] = []

  contarTrabajo(): void {
    const ahora = performance.now()
    this.#aceptados = this.#aceptados.filter((cuando) => ahora - cuando < VENTANA_TRABAJOS_MS)
    if (this.#aceptados.length >= MAX_TRABAJOS) {
      throw new Error('Demasiadas impresiones seguidas; espera unos segundos.')
    }
    this.#aceptados.push(ahora)
  }
}
