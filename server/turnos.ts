/** Too many already wait for the same work. */
export class SinTurno extends Error {}

/**
 * Lets a few pieces of heavy work run at once. Those who wait stand in lines, and the lines are served in turn:
 * however long one of them is, it holds up nobody in another.
 */
export class Turnos {
  #libres: number
  readonly #esperaMaxima: number
  readonly #filas = new Map<string, (() => void)[]>()

  constructor(aLaVez: number, esperaMaximaPorFila: number) {
    this.#libres = aLaVez
    this.#esperaMaxima = esperaMaximaPorFila
  }

  async conTurno<T>(fila: string, trabajo: () => Promise<T>): Promise<T> {
    if (this.#libres > 0) this.#libres--
    else await this.#esperar(fila)
    try {
      return await trabajo()
    } finally {
      this.#pasar()
    }
  }

  #esperar(nombre: string): Promise<void> {
    const fila = this.#filas.get(nombre) ?? []
    if (fila.length >= this.#esperaMaxima) throw new SinTurno('Too many are waiting, try again')
    this.#filas.set(nombre, fila)
    return new Promise((pasar) => fila.push(pasar))
  }

  /** The place goes straight to the next in line, so that nobody slips in between. */
  #pasar(): void {
    const [primera] = this.#filas
    if (!primera) {
      this.#libres++
      return
    }
    const [nombre, fila] = primera
    const siguiente = fila.shift()
    this.#filas.delete(nombre)
    if (fila.length > 0) this.#filas.set(nombre, fila)
    siguiente?.()
  }
}
