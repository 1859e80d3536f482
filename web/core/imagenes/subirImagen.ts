import { subirArchivo } from '@/core/archivos/subirArchivo.ts'
import { referenciaDeArchivo } from '@/core/imagenes/archivoPublico.ts'

/** Stores a picture in a public bucket and gives what to store about it. */
export async function subirImagen(
  cubo: string,
  ruta: string,
  imagen: Blob,
  { reemplazar = false } = {},
): Promise<string> {
  await subirArchivo(cubo, ruta, imagen, { contentType: imagen.type, upsert: reemplazar })
  return referenciaDeArchivo(cubo, ruta)
}
