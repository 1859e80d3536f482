import { ErrorDeArchivo } from './errores.ts'

/** Lets a few pieces of heavy work run at once and a bounded number wait. */
export class Turnos {
  #libres: number
  readonly #esperaMaxima: number
  readonly #cola: (() => void)[] = []

  constructor(aLaVez: number, esperaMaxima: number) {
    this.#libres = aLaVez
    this.#esperaMaxima = esperaMaxima
  }

  async conTurno<T>(trabajo: () => Promise<T>): Promise<T> {
    if (this.#libres > 0) this.#libres--
    else if (this.#cola.length < this.#esperaMaxima) {
      await new Promise<void>((pasar) => this.#cola.push(pasar))
    } else throw new ErrorDeArchivo(503, 'SlowDown', 'Too many pictures are being prepared, try again')
    try {
      return await trabajo()
    } finally {
      // The place goes straight to the next in line, so that nobody slips in between.
      const siguiente = this.#cola.shift()
      if (siguiente) siguiente()
      else this.#libres++
    }
  }
}
