import { stat } from 'node:fs/promises'
import { pathToFileURL } from 'node:url'

/** A module that the built client offers for the server, loaded anew after each build. */
export class ModuloDelCliente<Modulo> {
  readonly #archivo: string
  #cargado: { readonly marca: number; readonly modulo: Promise<Modulo> } | undefined

  constructor(archivo: string) {
    this.#archivo = archivo
  }

  async leer(): Promise<Modulo> {
    const marca = (await stat(this.#archivo)).mtimeMs
    if (this.#cargado?.marca !== marca) {
      this.#cargado = { marca, modulo: import(`${pathToFileURL(this.#archivo)}?${marca}`) }
    }
    return this.#cargado.modulo
  }
}
