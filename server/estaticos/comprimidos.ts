import { readFile } from 'node:fs/promises'
import { type Codificacion, comprimir } from '../compresion.ts'

interface Comprimido {
  readonly marca: string
  readonly bytes: Promise<Uint8Array<ArrayBuffer>>
}

/** The client's files in their compressed forms, each made at its first request. */
export class Comprimidos {
  readonly #hechos = new Map<string, Comprimido>()

  /** `marca` tells one state of the file from the next: a new build replaces what is remembered. */
  leer(ruta: string, marca: string, codificacion: Codificacion): Promise<Uint8Array<ArrayBuffer>> {
    const clave = `${codificacion} ${ruta}`
    const hecho = this.#hechos.get(clave)
    if (hecho?.marca === marca) return hecho.bytes
    const bytes = readFile(ruta).then((original) => comprimir(original, codificacion, 'todos'))
    this.#hechos.set(clave, { marca, bytes })
    bytes.catch(() => this.#hechos.delete(clave))
    return bytes
  }
}
