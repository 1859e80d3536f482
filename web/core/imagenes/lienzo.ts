/** Draws a picture in this size; null where the device has no room for it. */
export function pintarEnLienzo(
  imagen: CanvasImageSource,
  ancho: number,
  alto: number,
  fondo?: string,
): HTMLCanvasElement | null {
  const lienzo = document.createElement('canvas')
  lienzo.width = ancho
  lienzo.height = alto
  const pincel = lienzo.getContext('2d')
  if (!pincel) return null
  if (fondo) {
    pincel.fillStyle = fondo
    pincel.fillRect(0, 0, ancho, alto)
  }
  pincel.imageSmoothingQuality = 'high'
  pincel.drawImage(imagen, 0, 0, ancho, alto)
  return lienzo
}

export function lienzoABlob(lienzo: HTMLCanvasElement, tipo: string, calidad: number): Promise<Blob> {
  return new Promise((listo, fallo) => {
    lienzo.toBlob(
      (blob) => (blob ? listo(blob) : fallo(new Error('No se pudo procesar la foto.'))),
      tipo,
      calidad,
    )
  })
}

let webp: boolean | undefined

/** Whether this browser writes WebP; one that does not gives another type without a word. */
export function soportaWebp(): boolean {
  const lienzo = document.createElement('canvas')
  lienzo.width = lienzo.height = 1
  webp ??= lienzo.toDataURL('image/webp').startsWith('data:image/webp')
  return webp
}

interface MedidasReducidas {
  readonly ancho: number
  readonly alto: number
  readonly reducir: boolean
}

/** The size at which the longer side measures no more than `lado`; no picture is enlarged. */
export function medidasReducidas(ancho: number, alto: number, lado = 1568): MedidasReducidas {
  if (!(ancho > 0 && alto > 0)) return { ancho: 0, alto: 0, reducir: false }
  const escala = Math.min(1, lado / Math.max(ancho, alto))
  return {
    ancho: Math.max(1, Math.round(ancho * escala)),
    alto: Math.max(1, Math.round(alto * escala)),
    reducir: escala < 1,
  }
}
