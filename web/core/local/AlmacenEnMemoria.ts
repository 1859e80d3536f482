/*
 * A store that lasts as long as its object: values go in as JSON text and are parsed anew on each
 * read, so later changes to an object on either side do not reach the other.
 */
import type { Almacen, Cambio } from '@/core/local/Almacen.ts'

/** Keeps texts, so that nobody shares an object with the store. */
export class AlmacenEnMemoria implements Almacen {
  readonly #textos = new Map<string, string>()

  async get<Valor>(clave: string): Promise<Valor | undefined> {
    const texto = this.#textos.get(clave)
    return texto === undefined ? undefined : JSON.parse(texto)
  }

  async set(clave: string, valor: unknown): Promise<void> {
    this.#textos.set(clave, JSON.stringify(valor))
  }

  async del(clave: string): Promise<void> {
    this.#textos.delete(clave)
  }

  async cambiar<Valor>(clave: string, cambio: Cambio<Valor>): Promise<Valor | undefined> {
    // No `await` stands between this read and the write below, so no other call can slip in.
    const texto = this.#textos.get(clave)
    const nuevo = cambio(texto === undefined ? undefined : JSON.parse(texto))
    if (nuevo === undefined) this.#textos.delete(clave)
    else this.#textos.set(clave, JSON.stringify(nuevo))
    return nuevo
  }

  async llaves(prefijo = ''): Promise<string[]> {
    return [...this.#textos.keys()].filter((clave) => clave.startsWith(prefijo))
  }
}
