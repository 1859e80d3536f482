import { readFile } from 'node:fs/promises'
import { promisify } from 'node:util'
import { brotliCompress, gzip, constants as zlib } from 'node:zlib'

export type Codificacion = 'br' | 'gzip'

interface Comprimido {
  readonly marca: string
  readonly bytes: Promise<Uint8Array<ArrayBuffer>>
}

/** The client's files in their compressed forms, each made at its first request. */
export class Comprimidos {
  readonly #hechos = new Map<string, Comprimido>()

  /** The mark tells one state of the file from the next: a new build replaces what is remembered. */
  leer(ruta: string, marca: string, codificacion: Codificacion): Promise<Uint8Array<ArrayBuffer>> {
    const clave = `${codificacion} ${ruta}`
    const hecho = this.#hechos.get(clave)
    if (hecho?.marca === marca) return hecho.bytes
    const bytes = comprimir(ruta, codificacion)
    this.#hechos.set(clave, { marca, bytes })
    bytes.catch(() => this.#hechos.delete(clave))
    return bytes
  }
}

async function comprimir(ruta: string, codificacion: Codificacion): Promise<Uint8Array<ArrayBuffer>> {
  const original = await readFile(ruta)
  if (codificacion === 'gzip') return new Uint8Array(await promisify(gzip)(original))
  // One step below the highest quality: a twentieth larger, made in a third of the time.
  const params = { [zlib.BROTLI_PARAM_QUALITY]: 10, [zlib.BROTLI_PARAM_SIZE_HINT]: original.length }
  return new Uint8Array(await promisify(brotliCompress)(original, { params }))
}
