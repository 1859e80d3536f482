const unDia = 86_400_000

/**
 * Bounds what each of many sends in a day. Whoever may add a row can add millions of them: a waiter's phone would have the
 * disk full within the hour.
 */
export class EnvioDiario {
  readonly #maximo: number
  readonly #enviado = new Map<string, number>()
  #dia = 0

  constructor(maximo: number) {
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
