import { imagenRaster } from '@/printing/escpos/imagenRaster.ts'

/** Greys of a logo count as dark more readily than those of a photograph. */
const UMBRAL = 180
/** A guest waits for the ticket, not for its logo. */
const PACIENCIA_MS = 5_000

/** A picture in the middle of the paper, so many dots wide. */
export async function rasterLogo(url: string, ancho: number, puntos: number): Promise<Uint8Array> {
  const imagen = await cargarImagen(url)
  const dibujado = Math.min(Math.max(ancho, 8), puntos)
  const alto = Math.max(1, Math.round((imagen.naturalHeight / imagen.naturalWidth) * dibujado))
  const lienzo = document.createElement('canvas')
  lienzo.width = puntos
  lienzo.height = alto
  const contexto = lienzo.getContext('2d')
  if (!contexto) throw new Error('No se pudo preparar el logo')
  contexto.fillStyle = '#fff'
  contexto.fillRect(0, 0, puntos, alto)
  contexto.imageSmoothingQuality = 'high'
  contexto.drawImage(imagen, Math.floor((puntos - dibujado) / 2), 0, dibujado, alto)
  return imagenRaster(puntos, alto, contexto.getImageData(0, 0, puntos, alto).data, UMBRAL)
}

/**
 * The picture is fetched first: drawn straight from another host, it would keep the canvas from giving its pixels back.
 */
async function cargarImagen(url: string): Promise<HTMLImageElement> {
  const propia = url.startsWith('data:') ? url : URL.createObjectURL(await descargar(url))
  try {
    const imagen = new Image()
    imagen.src = propia
    await imagen.decode()
    return imagen
  } catch {
    throw new Error('No se pudo leer el logo')
  } finally {
    URL.revokeObjectURL(propia)
  }
}

async function descargar(url: string): Promise<Blob> {
  const respuesta = await fetch(url, { signal: AbortSignal.timeout(PACIENCIA_MS) })
  if (!respuesta.ok) throw new Error('No se pudo descargar el logo')
  return respuesta.blob()
}
