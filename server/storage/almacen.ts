import { createHash, randomUUID } from 'node:crypto'
import { createReadStream, mkdirSync, readdirSync } from 'node:fs'
import { rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { BaseDatos } from '../database/base.ts'
import { mientrasQuepa } from '../disco.ts'
import { demasiadoGrande, discoLleno } from './errores.ts'

export interface Recibido {
  readonly version: string
  readonly tamano: number
  readonly etiqueta: string
}

// A download that has just read the row must still find the bytes it names.
const graciaAntesDeBorrar = 10_000
const unDia = 86_400_000

/**
 * The bytes of the stored files. Each version of a file lies under a random name of its own and never changes:
 * a replacement is whole before its row points to it, and no name from outside ever becomes a path.
 */
export class Almacen {
  readonly #carpeta: string
  /** What lay here before the first request of this run. */
  readonly #encontradas: readonly string[]
  readonly #reserva: number | undefined

  /** `reserva` is how many bytes of the disk stay free of files. */
  constructor(carpeta: string, reserva?: number) {
    this.#carpeta = carpeta
    this.#reserva = reserva
    mkdirSync(carpeta, { recursive: true, mode: 0o700 })
    this.#encontradas = readdirSync(carpeta)
  }

  ruta(version: string): string {
    return join(this.#carpeta, version)
  }

  async recibir(cuerpo: AsyncIterable<Uint8Array>, limite: number): Promise<Recibido> {
    const version = randomUUID()
    const huella = createHash('sha256')
    let tamano = 0
    const entrante = mientrasQuepa(cuerpo, this.#carpeta, { reserva: this.#reserva, lleno: discoLleno })
    async function* medido() {
      for await (const trozo of entrante) {
        tamano += trozo.length
        if (tamano > limite) throw demasiadoGrande()
        huella.update(trozo)
        yield trozo
      }
    }
    try {
      await writeFile(this.ruta(version), medido(), { flag: 'wx', mode: 0o600, flush: true })
    } catch (causa) {
      await this.descartar(version)
      throw causa
    }
    return { version, tamano, etiqueta: `"${huella.digest('hex').slice(0, 32)}"` }
  }

  /** Taken in like an upload: a thousand copies that one request each asks for would fill the disk within seconds. */
  async copiar(version: string): Promise<string> {
    return (await this.recibir(createReadStream(this.ruta(version)), Number.POSITIVE_INFINITY)).version
  }

  /** Deletes bytes that no row has ever named. */
  async descartar(version: string): Promise<void> {
    await rm(this.ruta(version), { force: true })
  }

  /** Deletes, a little later, bytes whose row is gone or points elsewhere by now. */
  retirar(versiones: readonly string[]): void {
    if (versiones.length === 0) return
    setTimeout(() => {
      for (const version of versiones) {
        this.descartar(version).catch((causa) =>
          console.error(`Could not delete stored file ${version}:`, causa),
        )
      }
    }, graciaAntesDeBorrar).unref()
  }

  /** Deletes what a killed process left behind: bytes that have had no row for a day. */
  async barrer(base: BaseDatos): Promise<void> {
    if (this.#encontradas.length === 0) return
    const filas = await base.consultar<{ version: string }>('select version from storage.objects')
    const vigentes = new Set(filas.map((fila) => fila.version))
    for (const version of this.#encontradas) {
      if (vigentes.has(version)) continue
      const { mtimeMs } = await stat(this.ruta(version))
      // Young bytes stay: another server of the same folder may be receiving them at this moment.
      if (Date.now() - mtimeMs > unDia) await this.descartar(version)
    }
  }
}
