import { subirArchivo } from '@/core/archivos/subirArchivo.ts'
import { referenciaDeArchivo } from '@/core/imagenes/archivoPublico.ts'
import { exigirImagen } from '@/core/imagenes/exigirImagen.ts'

const CUBO = 'company-assets'
const EXTENSIONES: Readonly<Record<string, string>> = {
  'image/png': 'png',
  'image/jpeg': 'jpg',
  'image/webp': 'webp',
  'image/svg+xml': 'svg',
  'image/x-icon': 'ico',
  'image/vnd.microsoft.icon': 'ico',
  'image/gif': 'gif',
}
const MAXIMO_BYTES = 2 * 1024 * 1024
const UN_ANO_EN_SEGUNDOS = '31536000'

/**
 * Stores a logo, browser icon or sharing image and gives what to store about it. Every image gets a new name, because
 * browsers keep the old one for a year. The message of a failure is meant for the person.
 */
export async function subirImagenMarca(empresa: string, uso: string, archivo: File): Promise<string> {
  const extension = EXTENSIONES[archivo.type]
  if (!extension) throw new Error('Formato no permitido. Usa PNG, JPG, WEBP, SVG o ICO.')
  if (archivo.size > MAXIMO_BYTES) throw new Error('La imagen pesa más de 2 MB.')
  await exigirImagen(archivo)

  const ruta = `${empresa}/branding/${uso.replace(/[^\w-]/g, '')}-${Date.now()}.${extension}`
  await subirArchivo(CUBO, ruta, archivo, {
    contentType: archivo.type,
    cacheControl: UN_ANO_EN_SEGUNDOS,
    upsert: false,
  })
  return referenciaDeArchivo(CUBO, ruta)
}
