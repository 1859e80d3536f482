import { rutaArchivoEmpresa } from '@/core/empresa/rutaArchivoEmpresa.ts'
import { comprimirImagen } from '@/core/imagenes/comprimirImagen.ts'
import { subirImagen } from '@/core/imagenes/subirImagen.ts'

/** Stores a product's photo, made small on the way, and gives what to store about it. */
export async function subirFotoProducto(archivo: File, productId: string): Promise<string> {
  let foto: Blob = archivo
  try {
    const { blob, info } = await comprimirImagen(archivo)
    console.info('[MenuAdmin] foto comprimida', info)
    foto = blob
  } catch (causa) {
    console.warn('[MenuAdmin] no se pudo comprimir, se sube el original', causa)
  }
  // Each photo gets a new name, because browsers keep the old one.
  const ruta = rutaArchivoEmpresa('productos', `${productId}-${Date.now()}.jpg`)
  return subirImagen('product-images', ruta, foto, { reemplazar: true })
}
