import { statSync } from 'node:fs'
import { join, normalize, sep } from 'node:path'

/** The file that a URL's path names under the folder, or null. No path leads out of it. */
export function archivoEn(raiz: string | null, camino: string): string | null {
  const decodificado = decodificar(camino)
  if (!raiz || decodificado === null) return null
  const base = normalize(raiz)
  const ruta = join(base, decodificado)
  return (ruta === base || ruta.startsWith(base + sep)) && esArchivo(ruta) ? ruta : null
}

/** The path without its escapes; null when one is broken. */
export function decodificar(camino: string): string | null {
  try {
    return decodeURIComponent(camino)
  } catch {
    return null
  }
}

export function esArchivo(ruta: string): boolean {
  try {
    return statSync(ruta).isFile()
  } catch {
    return false
  }
}
