/**
 * Keeps receipts as plain data and turns one of them into a complete SVG document with its own
 * root element. Amounts are text in their printed form, thousands comma included, and the drawing
 * only puts a dollar sign before the total. The paper grows with the number of lines, which are
 * printed in the order given.
 */
interface Renglon {
  readonly texto: string
  readonly importe: string
}

export interface Recibo {
  readonly proveedor: string
  readonly renglones: readonly Renglon[]
  /**
   * Nothing adds the lines up, so a changed amount needs a changed total. For `verdura-1`, 396 +
   * 930 + 1176 + 72 + 32 = 2606.
   */
  readonly total: string
}

/** What the greengrocer gave with the last two purchases; the seed's expenses list the same. */
export const recibosDeComalBravo: Readonly<Record<string, Recibo>> = {
  'verdura-1': {
    proveedor: 'CENTRAL DE ABASTO DOÑA CHUY',
    renglones: [
      { texto: '18 KG  CEBOLLA BLANCA', importe: '396.00' },
      { texto: '30 KG  JITOMATE SALADET', importe: '930.00' },
      { texto: '14 KG  AGUACATE HASS', importe: '1,176.00' },
      { texto: ' 6 PZA EPAZOTE MANOJO', importe: '72.00' },
      { texto: ' 4 PZA BOLSA REUTILIZABLE', importe: '32.00' },
    ],
    total: '2,606.00',
  },
  'verdura-2': {
    proveedor: 'CENTRAL DE ABASTO DOÑA CHUY',
    renglones: [
      { texto: '20 KG  CEBOLLA BLANCA', importe: '440.00' },
      { texto: '25 KG  JITOMATE SALADET', importe: '775.00' },
      { texto: ' 4 PZA BOLSA REUTILIZABLE', importe: '32.00' },
    ],
    total: '1,247.00',
  },
}

/** A receipt that lies on a kitchen's table. */
export function dibujarRecibo({ proveedor, renglones, total }: Recibo): string {
  // Each line takes 44, so five lines give a paper of 520 and a picture of 640. The dashed rule is
  // measured from the bottom and stays 74 below the last line, whatever their number.
  const alto = 300 + renglones.length * 44
  // `xml:space` keeps the leading and double spaces that align the columns in the monospaced face.
  // The letters go in unescaped, so they must already be valid as XML text.
  const texto = (x: number, y: number, letras: string, ancla = 'start', grueso = 400) =>
    `<text x="${x}" y="${y}" text-anchor="${ancla}" font-weight="${grueso}" xml:space="preserve">${letras}</text>`
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 720 ${alto + 120}">
    <rect width="720" height="${alto + 120}" fill="#8a6f55"/>
    <g transform="rotate(-1.5 360 ${alto / 2}) translate(60 60)" font-family="monospace" font-size="22" fill="#2b2b33">
      <rect width="600" height="${alto}" fill="#fbfaf5"/>
      ${texto(300, 60, proveedor, 'middle', 700)}
      ${texto(300, 94, 'NOTA DE VENTA', 'middle')}
      ${renglones.map((renglon, i) => texto(30, 160 + i * 44, renglon.texto) + texto(570, 160 + i * 44, renglon.importe, 'end')).join('')}
      <path d="M30 ${alto - 110}H570" stroke="#2b2b33" stroke-dasharray="8 6"/>
      ${texto(30, alto - 66, 'TOTAL', 'start', 700)}${texto(570, alto - 66, `$${total}`, 'end', 700)}
    </g>
  </svg>`
}
