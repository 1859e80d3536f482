/**
 * Packs a picture into one bit per pixel, behind eight bytes that carry the row width in bytes and
 * the number of rows, low byte first.
 */
const ALTO_MAXIMO = 0xffff
const OPACO = 127

/** A picture as one GS v 0 command. Pixels are RGBA, row by row; those darker than the threshold are printed. */
export function imagenRaster(
  ancho: number,
  alto: number,
  pixeles: ArrayLike<number>,
  umbral = 160,
): Uint8Array {
  const bytesPorFila = Math.max(1, Math.floor(ancho / 8))
  const filas = Math.min(Math.max(Math.trunc(alto), 0), ALTO_MAXIMO)
  // A picture narrower than 8 pixels still takes one byte per row, whose unused bits stay 0.
  const columnas = Math.min(ancho, bytesPorFila * 8)
  const orden = new Uint8Array(8 + bytesPorFila * filas)
  orden.set([0x1d, 0x76, 0x30, 0, bytesPorFila & 0xff, bytesPorFila >> 8, filas & 0xff, filas >> 8])
  for (let fila = 0; fila < filas; fila++) {
    for (let columna = 0; columna < columnas; columna++) {
      if (!esOscuro(pixeles, (fila * ancho + columna) * 4, umbral)) continue
      const lugar = 8 + fila * bytesPorFila + (columna >> 3)
      // The leftmost pixel is the highest bit: column 10 sets 0x20 in the second byte of its row.
      orden[lugar] = (orden[lugar] ?? 0) | (0x80 >> (columna & 7))
    }
  }
  return orden
}

function esOscuro(pixeles: ArrayLike<number>, lugar: number, umbral: number): boolean {
  const [rojo = 0, verde = 0, azul = 0] = [pixeles[lugar], pixeles[lugar + 1], pixeles[lugar + 2]]
  // Pixels at about half opacity or less stay blank, whatever their colour.
  return (pixeles[lugar + 3] ?? 255) > OPACO && 0.299 * rojo + 0.587 * verde + 0.114 * azul < umbral
}
