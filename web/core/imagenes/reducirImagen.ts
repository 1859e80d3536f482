import { lienzoABlob, medidasReducidas, pintarEnLienzo } from '@/core/imagenes/lienzo.ts'
import { limpiarFondoLogo } from '@/core/imagenes/quitarFondoLogo.ts'
import { ErrorHeic, esHeic, tipoArchivo } from '@/core/imagenes/tipoDeImagen.ts'

/** A photo below this weight that needs no scaling would lose quality and gain little. */
const YA_ES_LIGERA = 600 * 1024
const CALIDAD = 0.85

interface OpcionesDeReduccion {
  /** The longer side measures no more than this. */
  readonly lado?: number
  /** The picture becomes a PNG without its plain background and empty margin. */
  readonly logo?: boolean
}

/**
 * Makes a picture small enough to work with. A file that is no picture, or cannot be made smaller, comes back as it
 * was. Only a phone's HEIC photo must be converted, since nobody could look at it otherwise: where that fails, it
 * throws `ErrorHeic`.
 */
export async function reducirImagen(
  archivo: File,
  { lado, logo = false }: OpcionesDeReduccion = {},
): Promise<File> {
  const tipo = tipoArchivo(archivo)
  const heic = esHeic(tipo)
  if (!heic && !['image/png', 'image/jpeg', 'image/webp'].includes(tipo)) return archivo
  try {
    return await reducir(archivo, heic, lado, logo)
  } catch (cause) {
    if (heic) throw new ErrorHeic({ cause })
    return archivo
  }
}

async function reducir(archivo: File, heic: boolean, lado: number | undefined, logo: boolean): Promise<File> {
  const imagen = await createImageBitmap(archivo)
  try {
    const { ancho, alto, reducir } = medidasReducidas(imagen.width, imagen.height, lado)
    if (!logo && !heic && !reducir && archivo.size < YA_ES_LIGERA) return archivo
    // JPEG knows no transparency and would turn it black.
    const lienzo = pintarEnLienzo(imagen, ancho, alto, logo ? undefined : '#ffffff')
    if (!lienzo) throw new Error('No se pudo procesar la foto.')
    const { canvas, cambio } = logo ? limpiarFondoLogo(lienzo) : { canvas: lienzo, cambio: false }
    const tipo = logo ? 'image/png' : 'image/jpeg'
    const blob = await lienzoABlob(canvas, tipo, CALIDAD)
    if (!cambio && !heic && !reducir && blob.size >= archivo.size) return archivo
    const nombre = archivo.name.replace(/\.[a-z0-9]+$/i, '')
    return new File([blob], `${nombre}.${logo ? 'png' : 'jpg'}`, { type: tipo })
  } finally {
    imagen.close()
  }
}
