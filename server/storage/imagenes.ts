import { readFile } from 'node:fs/promises'
import sharp from 'sharp'
import { Cupos } from '../cupos/cupos.ts'
import { CacheDeDisco, type Guardado } from './cacheDeDisco.ts'
import { ErrorDeArchivo } from './errores.ts'
import type { Medidas } from './medidas.ts'

type Formato = 'webp' | 'jpeg' | 'png'

interface Imagen {
  readonly archivo: Guardado
  readonly tipo: string
  readonly etiqueta: string
}

const bytesDeCache = 256 * 1024 * 1024
const pixelesDeOrigen = 50_000_000
/** AVIF takes fifty times as long to open as a JPEG: one of the largest size kept a place for seven seconds. */
const pixelesDeAvif = 12_000_000
/**
 * The most scans of a progressive photo, which usually has ten. Each goes over all pixels: a file of 400 KB could keep
 * a thread for half a minute.
 */
const pasadasDeOrigen = 200
const formatosDeOrigen = new Set(['jpeg', 'png', 'webp', 'gif', 'heif'])

interface Origen {
  readonly version: string
  readonly ruta: string
  readonly tipo: string
  /** The restaurant: it has its share of the time for pictures, and of the room for finished ones. */
  readonly casa: string
}

/** Makes renditions of stored pictures, each once. They are read while they are sent: some have 20 MB. */
export class Imagenes {
  readonly #cache: CacheDeDisco
  readonly #enCurso = new Map<string, Promise<Guardado>>()
  // Node reads files with the same four threads that work on pictures: two stay free.
  readonly #cupos = new Cupos(2, { todos: 2 })

  constructor(carpeta: string) {
    this.#cache = new CacheDeDisco(carpeta, bytesDeCache, casaDe)
  }

  async preparar(origen: Origen, medidas: Medidas, aceptaWebp: boolean): Promise<Imagen> {
    const formato = formatoDe(origen.tipo, aceptaWebp && !medidas.formatoOriginal)
    const { ancho = 0, alto = 0, ajuste, calidad } = medidas
    const nombre = `${origen.version}-${ancho}x${alto}-${ajuste}-${calidad}-${origen.casa.replace(/\W/g, '').slice(0, 40)}.${formato}`
    let hechura = this.#enCurso.get(nombre)
    if (!hechura) {
      hechura = this.#leerOHacer(nombre, origen, medidas, formato).finally(() => this.#enCurso.delete(nombre))
      this.#enCurso.set(nombre, hechura)
    }
    return { archivo: await hechura, tipo: `image/${formato}`, etiqueta: `"${nombre}"` }
  }

  async olvidar(versiones: readonly string[]): Promise<void> {
    for (const version of versiones) await this.#cache.olvidar(version)
  }

  async #leerOHacer(
    nombre: string,
    { casa, ruta }: Origen,
    medidas: Medidas,
    formato: Formato,
  ): Promise<Guardado> {
    const guardada = await this.#cache.buscar(nombre)
    if (guardada) return guardada
    const hecha = await this.#cupos.conLugar({ grupo: 'todos', casa }, () => hacer(ruta, medidas, formato))
    return this.#cache.guardar(nombre, hecha)
  }
}

/** The last word of a rendition's name. */
const casaDe = (nombre: string): string => /(\w*)\.\w+$/.exec(nombre)?.[1] ?? ''

function formatoDe(tipo: string, webp: boolean): Formato {
  if (webp || tipo === 'image/webp') return 'webp'
  return tipo === 'image/jpeg' ? 'jpeg' : 'png'
}

async function hacer(ruta: string, medidas: Medidas, formato: Formato): Promise<Uint8Array> {
  const { ancho, alto, ajuste, calidad } = medidas
  const recorta = ancho !== undefined && alto !== undefined && ajuste !== 'contain'
  try {
    const imagen = sharp(ruta, { limitInputPixels: pixelesDeOrigen, failOn: 'error' })
    // A vector drawing under a photo's name could name other files on this disk.
    const { format = '', width, height, isProgressive } = await imagen.metadata()
    if (!formatosDeOrigen.has(format)) throw new Error('unknown picture format')
    if (format === 'heif' && width * height > pixelesDeAvif) throw new Error('too large to open')
    if (format === 'jpeg' && isProgressive && contarPasadas(await readFile(ruta)) > pasadasDeOrigen) {
      throw new Error('too many scans')
    }
    return await imagen
      .autoOrient()
      .resize({ width: ancho, height: alto, fit: recorta ? ajuste : 'inside', withoutEnlargement: true })
      // A PNG gets no quality, which would cut it down to a palette.
      .toFormat(formato, formato === 'png' ? {} : { quality: calidad })
      .toBuffer()
  } catch {
    // The message is our own: the library's may tell where on this disk the file lies.
    throw new ErrorDeArchivo(400, 'InvalidImage', 'The picture cannot be read')
  }
}

const inicioDePasada = Buffer.of(0xff, 0xda)

function contarPasadas(jpeg: Buffer): number {
  let pasadas = 0
  for (
    let lugar = jpeg.indexOf(inicioDePasada);
    lugar >= 0;
    lugar = jpeg.indexOf(inicioDePasada, lugar + 2)
  ) {
    pasadas++
  }
  return pasadas
}
