/*
 * Translates ticket blocks into printer commands, cut into pieces wherever a picture stands. Text
 * and commands gather in one string until a picture comes; then the string is encoded and pushed
 * before it, so the pieces have to be sent in the order of the list. Logos leave as a URL with a
 * width for the caller to fetch, QR codes as finished bytes.
 */
import type { AnchoPapel } from '@/printing/DisenoTicket.ts'
import { codificarCp858 } from '@/printing/escpos/codificarCp858.ts'
import {
  ALINEAR,
  AVANZAR,
  CORTAR,
  INICIAR,
  LETRA_CHICA,
  LETRA_NORMAL,
  NEGRITA,
  PAGINA_CP858,
  SIN_NEGRITA,
  tamano,
} from '@/printing/escpos/ordenes.ts'
import type { BloqueTicket } from '@/printing/ticket/BloqueTicket.ts'
import { columnasDe, puntosDe } from '@/printing/ticket/papel.ts'
import { rasterQr } from '@/printing/ticket/rasterQr.ts'

/** Bytes, or a picture that has yet to be fetched, so many dots wide. */
type PiezaTicket = Uint8Array | { readonly url: string; readonly ancho: number }

export function bloquesAEscPos(bloques: readonly BloqueTicket[], papel: AnchoPapel): PiezaTicket[] {
  const [columnas, puntos] = [columnasDe(papel), puntosDe(papel)]
  const piezas: PiezaTicket[] = []
  let texto = INICIAR + PAGINA_CP858
  const imagen = (pieza: PiezaTicket) => {
    if (texto) piezas.push(codificarCp858(texto))
    piezas.push(pieza)
    texto = '\n'
  }
  for (const bloque of bloques) {
    switch (bloque.t) {
      case 'texto':
      case 'columnas':
        texto += renglon(bloque, columnas)
        break
      case 'linea':
        texto += `${ALINEAR.izq}${'-'.repeat(columnas)}\n`
        break
      case 'espacio':
        texto += '\n'
        break
      case 'logo':
        // Rounded down to whole bytes, since a raster row is sent in groups of 8 dots: 0.6 of 576
        // is 345.6, which becomes 344.
        imagen({ url: bloque.url, ancho: Math.floor((puntos * bloque.fraccion) / 8) * 8 })
        break
      case 'qr': {
        // The guest waits for the bill, with or without its code.
        const codigo = rasterQr(bloque.datos, puntos)
        if (codigo) imagen(codigo)
      }
    }
  }
  return [...piezas, codificarCp858(texto + AVANZAR + CORTAR)]
}

function renglon(bloque: Extract<BloqueTicket, { t: 'texto' | 'columnas' }>, columnas: number): string {
  const { negrita, grande } = bloque
  const chico = bloque.t === 'texto' && bloque.chico
  // Each style that is switched on is switched off again before the line feed, so the next line
  // starts plain; alignment is instead set anew on each line. Letters of double width leave half
  // the columns, 24 of 48. The filter drops the styles that do not apply.
  return [
    bloque.t === 'texto' ? ALINEAR[bloque.alinear] : ALINEAR.izq,
    negrita && NEGRITA,
    grande && tamano(2, 2),
    chico && LETRA_CHICA,
    bloque.t === 'texto' ? bloque.texto : aLosLados(bloque.izq, bloque.der, grande ? columnas / 2 : columnas),
    chico && LETRA_NORMAL,
    grande && tamano(1, 1),
    negrita && SIN_NEGRITA,
    '\n',
  ]
    .filter(Boolean)
    .join('')
}

function aLosLados(izq: string, der: string, ancho: number): string {
  // Fills the middle so that the right text ends at the edge: on 32 columns, "TOTAL" and "$120.00"
  // get 20 spaces between them. Texts too long together keep one space and run past the width.
  return izq + ' '.repeat(Math.max(1, ancho - izq.length - der.length)) + der
}
