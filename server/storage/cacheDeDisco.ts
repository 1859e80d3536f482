import { mkdirSync, readdirSync, statSync } from 'node:fs'
import { rename, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/** A file to be read while it is sent. */
export interface Guardado {
  readonly ruta: string
  readonly tamano: number
}

/**
 * Small files that can be made again. Over its size, the owner with the most of them loses those that he has not used for
 * longest: a restaurant with thousands of pictures keeps its own going, and nobody else's.
 */
export class CacheDeDisco {
  readonly #carpeta: string
  readonly #bytesMaximos: number
  readonly #duenoDe: (nombre: string) => string
  /** Size by name, the longest unused first. */
  readonly #tamanos = new Map<string, number>()
  readonly #porDueno = new Map<string, number>()
  #total = 0

  constructor(carpeta: string, bytesMaximos: number, duenoDe: (nombre: string) => string) {
    this.#carpeta = carpeta
    this.#bytesMaximos = bytesMaximos
    this.#duenoDe = duenoDe
    mkdirSync(carpeta, { recursive: true, mode: 0o700 })
    const archivos = readdirSync(carpeta).map((nombre) => ({ nombre, ...datosDe(join(carpeta, nombre)) }))
    for (const { nombre, tamano } of archivos.sort((a, b) => a.usado - b.usado)) this.#anotar(nombre, tamano)
  }

  async buscar(nombre: string): Promise<Guardado | null> {
    if (!this.#tamanos.has(nombre)) return null
    const ruta = join(this.#carpeta, nombre)
    // Unreadable or gone: it will be made again.
    const datos = await stat(ruta).catch(() => null)
    if (!datos) return null
    this.#anotar(nombre, datos.size)
    return { ruta, tamano: datos.size }
  }

  async guardar(nombre: string, bytes: Uint8Array): Promise<Guardado> {
    const ruta = join(this.#carpeta, nombre)
    await writeFile(`${ruta}.parte`, bytes, { mode: 0o600 })
    await rename(`${ruta}.parte`, ruta)
    this.#anotar(nombre, bytes.length)
    while (this.#total > this.#bytesMaximos) {
      const [masLleno] = [...this.#porDueno].reduce((a, b) => (b[1] > a[1] ? b : a))
      const viejo = [...this.#tamanos.keys()].find((uno) => this.#duenoDe(uno) === masLleno)
      // What was just made is about to be sent.
      if (viejo === undefined || viejo === nombre) break
      await this.#borrar(viejo)
    }
    return { ruta, tamano: bytes.length }
  }

  async olvidar(prefijo: string): Promise<void> {
    for (const nombre of [...this.#tamanos.keys()]) if (nombre.startsWith(prefijo)) await this.#borrar(nombre)
  }

  #anotar(nombre: string, tamano: number): void {
    this.#sumar(nombre, tamano)
    this.#tamanos.set(nombre, tamano)
  }

  async #borrar(nombre: string): Promise<void> {
    this.#sumar(nombre, 0)
    await rm(join(this.#carpeta, nombre), { force: true })
  }

  /** Takes the file out of the count, and in again with its size of now. */
  #sumar(nombre: string, tamano: number): void {
    const cambio = tamano - (this.#tamanos.get(nombre) ?? 0)
    const dueno = this.#duenoDe(nombre)
    this.#total += cambio
    this.#porDueno.set(dueno, (this.#porDueno.get(dueno) ?? 0) + cambio)
    this.#tamanos.delete(nombre)
  }
}

function datosDe(ruta: string): { tamano: number; usado: number } {
  const { size, mtimeMs } = statSync(ruta)
  return { tamano: size, usado: mtimeMs }
}
