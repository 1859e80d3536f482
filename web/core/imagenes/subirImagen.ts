import { subirArchivo } from '@/core/archivos/subirArchivo.ts'
import { referenciaDeArchivo } from '@/core/imagenes/archivoPublico.ts'

const UN_ANO_EN_SEGUNDOS = '31536000'

/**
 * Stores a picture in a public bucket and gives what to store about it. Browsers keep it for a year: a new picture has a new
 * name.
 */
export async function subirImagen(
  cubo: string,
  ruta: string,
  imagen: Blob,
  { reemplazar = false } = {},
): Promise<string> {
  await subirArchivo(cubo, ruta, imagen, {
    contentType: imagen.type,
    cacheControl: UN_ANO_EN_SEGUNDOS,
    upsert: reemplazar,
  })
  return referenciaDeArchivo(cubo, ruta)
}
