import { imagenRaster } from '@/printing/escpos/imagenRaster.ts'
import { matrizQr } from '@/printing/ticket/matrizQr.ts'

const PARTE_DEL_PAPEL = 0.45
/** White modules on each side, without which a phone does not find the code. */
const MARGEN = 2

/** A QR code in the middle of the paper; null when the text is too long for one. */
export function rasterQr(texto: string, puntos: number): Uint8Array | null {
  const matriz = matrizQr(texto)
  if (!matriz) return null
  const lado = matriz.length + 2 * MARGEN
  const modulo = Math.max(2, Math.floor((puntos * PARTE_DEL_PAPEL) / lado))
  const alto = lado * modulo
  const izquierda = Math.floor((puntos - alto) / 2)
  // Transparent black: a dark module is black that shows.
  const pixeles = new Uint8ClampedArray(puntos * alto * 4)
  for (let y = 0; y < alto; y++) {
    for (let x = 0; x < alto; x++) {
      const oscuro = matriz[Math.floor(y / modulo) - MARGEN]?.[Math.floor(x / modulo) - MARGEN]
      if (oscuro) pixeles[(y * puntos + izquierda + x) * 4 + 3] = 255
    }
  }
  return imagenRaster(puntos, alto, pixeles)
}
