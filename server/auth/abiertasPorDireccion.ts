import { redesPorLinea } from './limitePorDireccion.ts'
import { lineaDe } from './peticion.ts'

/** Bounds what is open at the same time by network address, and for the networks of one line together as well. */
export class AbiertasPorDireccion {
  readonly #maximo: number
  readonly #abiertas = new Map<string, number>()

  constructor(maximo: number) {
    this.#maximo = maximo
  }

  /** Counts one more, and gives the function to call when it closes; null where there is no room for it. */
  abrir(direccion: string): (() => void) | null {
    const lugares = new Map([
      [lineaDe(direccion), this.#maximo * redesPorLinea],
      [direccion, this.#maximo],
    ])
    for (const [lugar, maximo] of lugares) if (this.#en(lugar) >= maximo) return null
    const contar = (cuantas: number) => {
      for (const lugar of lugares.keys()) {
        const quedan = this.#en(lugar) + cuantas
        if (quedan > 0) this.#abiertas.set(lugar, quedan)
        else this.#abiertas.delete(lugar)
      }
    }
    contar(1)
    return () => contar(-1)
  }

  #en(lugar: string): number {
    return this.#abiertas.get(lugar) ?? 0
  }
}
