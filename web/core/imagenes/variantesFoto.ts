import { ANCHOS_FOTO_SITIO } from '@/core/imagenes/fotoSitio.ts'
import { lienzoABlob, pintarEnLienzo, soportaWebp } from '@/core/imagenes/lienzo.ts'
import { reducirImagen } from '@/core/imagenes/reducirImagen.ts'
import { esHeic, tipoArchivo } from '@/core/imagenes/tipoDeImagen.ts'

export const PESO_MAXIMO_FOTO = 2 * 1024 * 1024
const CALIDAD_MINIMA = 0.4
const MENOS_CALIDAD = 0.12

export interface VarianteFoto {
  /** The width that its file is named after; a narrower photo is not enlarged. */
  readonly ancho: (typeof ANCHOS_FOTO_SITIO)[number]
  readonly blob: Blob
  readonly ext: 'webp' | 'jpg'
}

/** A photo for the site, in every width that a phone or a large screen asks for. What fails is told in words for people. */
export async function variantesFoto(archivo: File): Promise<VarianteFoto[]> {
  const ancha = Math.max(...ANCHOS_FOTO_SITIO)
  const legible =
    esHeic(tipoArchivo(archivo)) || /\.hei[cf]$/i.test(archivo.name)
      ? await reducirImagen(archivo, { lado: ancha })
      : archivo
  const imagen = await createImageBitmap(legible, { imageOrientation: 'from-image' }).catch((cause) => {
    throw new Error('No pudimos abrir esa foto. Usa JPG, PNG o WebP.', { cause })
  })
  const [tipo, ext] = soportaWebp() ? (['image/webp', 'webp'] as const) : (['image/jpeg', 'jpg'] as const)
  try {
    const variantes: VarianteFoto[] = []
    for (const ancho of ANCHOS_FOTO_SITIO) {
      const dibujado = Math.min(ancho, imagen.width)
      const alto = Math.max(1, Math.round((imagen.height * dibujado) / imagen.width))
      const lienzo = pintarEnLienzo(imagen, dibujado, alto)
      if (!lienzo) throw new Error('No se pudo procesar la foto.')
      variantes.push({ ancho, ext, blob: await codificar(lienzo, tipo, ancho === ancha ? 0.78 : 0.82) })
    }
    return variantes
  } finally {
    imagen.close()
  }
}

/** Encodes the photo with less and less quality until it is light enough. */
async function codificar(lienzo: HTMLCanvasElement, tipo: string, primera: number): Promise<Blob> {
  let calidad = primera
  let blob = await lienzoABlob(lienzo, tipo, calidad)
  while (blob.size > PESO_MAXIMO_FOTO && calidad > CALIDAD_MINIMA) {
    calidad -= MENOS_CALIDAD
    blob = await lienzoABlob(lienzo, tipo, calidad)
  }
  if (blob.size > PESO_MAXIMO_FOTO) throw new Error('La foto es demasiado pesada aun optimizada.')
  return blob
}
