import { lienzoABlob, pintarEnLienzo } from '@/core/imagenes/lienzo.ts'

interface OpcionesCompresion {
  maxW?: number
  maxH?: number
  /** First JPEG quality tried, from 0 to 1. */
  calidad?: number
  maxKB?: number
}

const CALIDAD_MINIMA = 0.5
const NO_SE_PUDO = 'No se pudo procesar la imagen'

/** Makes a photo small enough to upload: a JPEG that fits the limits, never larger than the original. */
export async function comprimirImagen(
  archivo: Blob,
  { maxW = 1600, maxH = 1600, calidad = 0.82, maxKB = 500 }: OpcionesCompresion = {},
): Promise<{ blob: Blob; info: string }> {
  const lienzo = await dibujar(archivo, maxW, maxH)
  let blob = await codificar(lienzo, calidad)
  while (blob.size > maxKB * 1024 && calidad > CALIDAD_MINIMA) {
    calidad -= 0.1
    blob = await codificar(lienzo, calidad)
  }
  const antes = (archivo.size / 1024 ** 2).toFixed(1)
  const despues = (blob.size / 1024).toFixed(0)
  return { blob, info: `${antes} MB → ${despues} KB (${lienzo.width}×${lienzo.height})` }
}

async function dibujar(archivo: Blob, maxW: number, maxH: number): Promise<HTMLCanvasElement> {
  const imagen = await createImageBitmap(archivo).catch((cause) => {
    // People read this message, and the browser's own words are English.
    throw new Error(NO_SE_PUDO, { cause })
  })
  try {
    const escala = Math.min(maxW / imagen.width, maxH / imagen.height, 1)
    const [ancho, alto] = [imagen.width, imagen.height].map((lado) => Math.max(1, Math.round(lado * escala)))
    // JPEG knows no transparency and would turn it black.
    const lienzo = pintarEnLienzo(imagen, ancho ?? 1, alto ?? 1, '#ffffff')
    if (!lienzo) throw new Error(NO_SE_PUDO)
    return lienzo
  } finally {
    imagen.close()
  }
}

function codificar(lienzo: HTMLCanvasElement, calidad: number): Promise<Blob> {
  return lienzoABlob(lienzo, 'image/jpeg', calidad).catch((cause) => {
    throw new Error('Error al comprimir', { cause })
  })
}
