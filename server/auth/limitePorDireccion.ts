import type { Ejecutor } from '../database/base.ts'
import { Limite } from './limite.ts'
import { lineaDe } from './peticion.ts'

/** Phones of one provider may lie in the same block of networks. */
export const redesPorLinea = 5

/** Counts by network address, and the networks of one line together as well. */
export class LimitePorDireccion {
  readonly #porRed: Limite
  readonly #porLinea: Limite

  constructor(base: Ejecutor, nombre: string, maximo: number, ventanaEnSegundos: number) {
    this.#porRed = new Limite(base, nombre, maximo, ventanaEnSegundos)
    this.#porLinea = new Limite(base, `${nombre}, linea`, maximo * redesPorLinea, ventanaEnSegundos)
  }

  async contar(direccion: string): Promise<number> {
    const espera = await this.#porRed.contar(direccion)
    const linea = lineaDe(direccion)
    if (espera || linea === direccion) return espera
    const esperaDeLinea = await this.#porLinea.contar(linea)
    if (esperaDeLinea) await this.#porRed.devolver(direccion)
    return esperaDeLinea
  }

  async devolver(direccion: string): Promise<void> {
    await this.#porRed.devolver(direccion)
    const linea = lineaDe(direccion)
    if (linea !== direccion) await this.#porLinea.devolver(linea)
  }
}
