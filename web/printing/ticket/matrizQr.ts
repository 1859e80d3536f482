import { create, type QRCode } from 'qrcode'

/** The modules of a QR code, row by row, true for dark; null when the text does not fit in any. */
export function matrizQr(texto: string): boolean[][] | null {
  let codigo: QRCode
  try {
    codigo = create(texto, { errorCorrectionLevel: 'M' })
  } catch {
    return null
  }
  const { size, data } = codigo.modules
  return Array.from({ length: size }, (_, fila) =>
    Array.from(data.subarray(fila * size, (fila + 1) * size), Boolean),
  )
}
