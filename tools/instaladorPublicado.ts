import { createHash } from 'node:crypto'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { leerAjustes } from '../server/ajustes.ts'

/**
 * What the client's download page says of the register's installer, read from the folder that registers update
 * themselves from, so that nobody is told the size or digest of another file. Empty when none lies there.
 */
export function instaladorPublicado(carpeta = leerAjustes(process.env).carpetaDescargas): string {
  const leer = (nombre: string) => {
    const ruta = join(carpeta, nombre)
    return existsSync(ruta) ? readFileSync(ruta) : null
  }
  const anuncio = leer('latest.yml')?.toString() ?? ''
  const campo = (nombre: string) => new RegExp(`^${nombre}: *'?([\\w.-]+)'?$`, 'm').exec(anuncio)?.[1]
  const version = campo('version')
  const archivo = campo('path')
  const contenido = archivo ? leer(archivo) : null
  if (!version || !contenido) return ''
  const sha256 = createHash('sha256').update(contenido).digest('hex')
  return JSON.stringify({ version, archivo, bytes: contenido.length, sha256 })
}
