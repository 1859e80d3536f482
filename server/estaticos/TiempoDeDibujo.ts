const msPorRestaurante = 1_000
const msDeTodos = 12_000

/**
 * Drawing holds up the tills of all restaurants, and a site may be made to take long. Whoever has used up the minute's
 * share gets his page undrawn.
 */
export class TiempoDeDibujo {
  /** Milliseconds of drawing in the current minute: of each restaurant, and under the empty name of all. */
  readonly #gastados = new Map<string, number>()
  #minuto = 0

  /** What `pintar` gives; null when there is no time left for it. */
  gastar(empresa: string, pintar: () => string): string | null {
    const minuto = Math.floor(Date.now() / 60_000)
    if (minuto !== this.#minuto) this.#gastados.clear()
    this.#minuto = minuto
    const gastados = (quien: string) => this.#gastados.get(quien) ?? 0
    if (gastados(empresa) > msPorRestaurante || gastados('') > msDeTodos) return null
    const desde = performance.now()
    try {
      return pintar()
    } finally {
      const ms = performance.now() - desde
      for (const quien of [empresa, '']) this.#gastados.set(quien, gastados(quien) + ms)
    }
  }
}
