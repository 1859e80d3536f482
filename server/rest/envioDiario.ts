const unDia = 86_400_000

/**
 * Bounds what one account sends in a day. Whoever may add a row can add millions of them, and the disk is everybody's:
 * a waiter's phone would have it full within the hour.
 */
export class EnvioDiario {
  readonly #maximo: number
  readonly #enviado = new Map<string, number>()
  #dia = 0

  /** A till that was offline for a weekend sends 3 MB, and a menu of 2,000 dishes has 1 MB. */
  constructor(maximo = 250_000_000) {
    this.#maximo = maximo
  }

  /** Adds `largo` bytes to what the account has sent today; false, and nothing added, when that would be too much. */
  admite(cuenta: string, largo: number): boolean {
    const dia = Math.floor(Date.now() / unDia)
    if (dia !== this.#dia) this.#enviado.clear()
    this.#dia = dia
    const suyo = (this.#enviado.get(cuenta) ?? 0) + largo
    if (suyo > this.#maximo) return false
    this.#enviado.set(cuenta, suyo)
    return true
  }
}
