import { create } from 'qrcode'

/** The modules of a QR code, row by row, true for dark. It throws when the text does not fit in any. */
export function matrizQr(texto: string): boolean[][] {
  const { size, data } = create(texto, { errorCorrectionLevel: 'M' }).modules
  return Array.from({ length: size }, (_, fila) =>
    Array.from(data.subarray(fila * size, (fila + 1) * size), Boolean),
  )
}
