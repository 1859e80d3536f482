import type { Almacen } from '@/core/local/Almacen.ts'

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

  async llaves(prefijo = ''): Promise<string[]> {
    return [...this.#textos.keys()].filter((clave) => clave.startsWith(prefijo))
  }
}
