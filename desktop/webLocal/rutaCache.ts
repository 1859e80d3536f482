import { createHash } from 'node:crypto'
import { join } from 'node:path'
import { decodificar } from './archivoEn.ts'

const MAX_SEGMENTOS = 8
/** Names that mean the same on every file system, and that lead nowhere else. */
const SEGMENTO = /^(?!\.)[\w.@~+-]{1,200}$/

/** Where a client file is kept, or null when its name is not one that the client's build gives. */
export function rutaCache(dirCache: string, origen: string, camino: string): string | null {
  const segmentos = decodificar(camino)
    ?.split('/')
    .filter((segmento) => segmento !== '')
  if (segmentos?.[0] !== 'assets' || segmentos.length > MAX_SEGMENTOS) return null
  return segmentos.every((segmento) => SEGMENTO.test(segmento))
    ? join(carpetaOrigen(dirCache, origen), ...segmentos)
    : null
}

/** One folder for each restaurant: no file of one is ever served for another. */
export function carpetaOrigen(dirCache: string, origen: string): string {
  return join(dirCache, createHash('sha256').update(origen).digest('hex').slice(0, 16))
}
