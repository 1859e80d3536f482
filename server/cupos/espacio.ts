/** Room that several share at the same time. Nobody takes more of it than he leaves to the others. */
export class Espacio {
  readonly #de = new Map<string, number>()
  #libre: number

  constructor(total: number) {
    this.#libre = total
  }

  /** Takes so much, and gives the function that returns it; null where it would be more than his share. */
  tomar(quien: string, cuanto: number): (() => void) | null {
    const suyo = (this.#de.get(quien) ?? 0) + cuanto
    if (suyo > this.#libre - cuanto) return null
    this.#de.set(quien, suyo)
    this.#libre -= cuanto
    return () => {
      this.#libre += cuanto
      const queda = (this.#de.get(quien) ?? 0) - cuanto
      if (queda > 0) this.#de.set(quien, queda)
      else this.#de.delete(quien)
    }
  }
}
