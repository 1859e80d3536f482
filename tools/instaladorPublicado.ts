import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { leerAjustes } from '../server/ajustes.ts'

/**
 * What the client's download page says of the register's installer, read from the folder that registers update
 * themselves from, so that nobody is told the size or digest of another file. Empty when none lies there.
 */
export function instaladorPublicado(carpeta = leerAjustes(process.env).carpetaDescargas): string {
  let anuncio: string
  try {
    anuncio = readFileSync(join(carpeta, 'latest.yml'), 'utf8')
  } catch {
    return ''
  }
  const leer = (campo: string) => new RegExp(`^${campo}: *'?([\\w.-]+)'?$`, 'm').exec(anuncio)?.[1]
  const version = leer('version')
  const archivo = leer('path')
  if (!version || !archivo) throw new Error(`${join(carpeta, 'latest.yml')} names no installer.`)
  const contenido = readFileSync(join(carpeta, archivo))
  const sha256 = createHash('sha256').update(contenido).digest('hex')
  return JSON.stringify({ version, archivo, bytes: contenido.length, sha256 })
}
