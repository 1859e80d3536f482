const clavesRecordadas = 20_000

/** Counts what happens under a key within a window that begins with its first event. */
export class Limite {
  readonly #maximo: number
  readonly #ventana: number
  readonly #cuentas = new Map<string, { veces: number; hasta: number }>()

  constructor(maximo: number, ventanaEnSegundos: number) {
    this.#maximo = maximo
    this.#ventana = ventanaEnSegundos * 1000
  }

  /** Seconds until the key is free again, 0 when it is. */
  espera(clave: string, ahora = Date.now()): number {
    const cuenta = this.#cuentas.get(clave)
    if (!cuenta || cuenta.hasta <= ahora || cuenta.veces < this.#maximo) return 0
    return Math.ceil((cuenta.hasta - ahora) / 1000)
  }

  anotar(clave: string, ahora = Date.now()): void {
    const cuenta = this.#cuentas.get(clave)
    if (cuenta && cuenta.hasta > ahora) {
      cuenta.veces++
      return
    }
    this.#cuentas.delete(clave)
    // Keys come from outside; the oldest make room, so that a flood of them cannot fill the memory.
    const masVieja = this.#cuentas.keys().next()
    if (this.#cuentas.size >= clavesRecordadas && !masVieja.done) this.#cuentas.delete(masVieja.value)
    this.#cuentas.set(clave, { veces: 1, hasta: ahora + this.#ventana })
  }

  /** Takes back one event that turned out not to count. */
  devolver(clave: string): void {
    const cuenta = this.#cuentas.get(clave)
    if (cuenta) cuenta.veces--
  }

  olvidar(clave: string): void {
    this.#cuentas.delete(clave)
  }
}
