import { mkdirSync, readdirSync, statSync } from 'node:fs'
import { readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/** Small files that can be made again. Over its size, those not used for longest go first. */
export class CacheDeDisco {
  readonly #carpeta: string
  readonly #bytesMaximos: number
  /** Size by name, the longest unused first. */
  readonly #tamanos = new Map<string, number>()
  #total = 0

  constructor(carpeta: string, bytesMaximos: number) {
    this.#carpeta = carpeta
    this.#bytesMaximos = bytesMaximos
    mkdirSync(carpeta, { recursive: true, mode: 0o700 })
    const archivos = readdirSync(carpeta).map((nombre) => ({ nombre, ...datosDe(join(carpeta, nombre)) }))
    for (const { nombre, tamano } of archivos.sort((a, b) => a.usado - b.usado)) this.#anotar(nombre, tamano)
  }

  async leer(nombre: string): Promise<Uint8Array<ArrayBuffer> | null> {
    const tamano = this.#tamanos.get(nombre)
    if (tamano === undefined) return null
    this.#anotar(nombre, tamano)
    // Unreadable or gone: it will be made again.
    return readFile(join(this.#carpeta, nombre)).catch(() => null)
  }

  async guardar(nombre: string, bytes: Uint8Array): Promise<void> {
    const ruta = join(this.#carpeta, nombre)
    await writeFile(`${ruta}.parte`, bytes, { mode: 0o600 })
    await rename(`${ruta}.parte`, ruta)
    this.#anotar(nombre, bytes.length)
    for (const viejo of this.#tamanos.keys()) {
      if (this.#total <= this.#bytesMaximos) break
      await this.#borrar(viejo)
    }
  }

  async olvidar(prefijo: string): Promise<void> {
    for (const nombre of [...this.#tamanos.keys()]) if (nombre.startsWith(prefijo)) await this.#borrar(nombre)
  }

  #anotar(nombre: string, tamano: number): void {
    this.#total += tamano - (this.#tamanos.get(nombre) ?? 0)
    this.#tamanos.delete(nombre)
    this.#tamanos.set(nombre, tamano)
  }

  async #borrar(nombre: string): Promise<void> {
    this.#total -= this.#tamanos.get(nombre) ?? 0
    this.#tamanos.delete(nombre)
    await rm(join(this.#carpeta, nombre), { force: true })
  }
}

function datosDe(ruta: string): { tamano: number; usado: number } {
  const { size, mtimeMs } = statSync(ruta)
  return { tamano: size, usado: mtimeMs }
}
