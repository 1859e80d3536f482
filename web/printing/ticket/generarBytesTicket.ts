/*
 * Turns a bill and its design into the bytes for the printer. The design becomes blocks, the
 * blocks become pieces, and a piece that is not bytes yet is a picture still to be loaded and
 * rastered.
 */
import type { DatosTicket } from '@/printing/DatosTicket.ts'
import type { DisenoTicket } from '@/printing/DisenoTicket.ts'
import { unirBytes } from '@/printing/escpos/unirBytes.ts'
import { armarBloquesTicket } from '@/printing/ticket/armarBloquesTicket.ts'
import { bloquesAEscPos } from '@/printing/ticket/bloquesAEscPos.ts'
import { puntosDe } from '@/printing/ticket/papel.ts'
import { rasterLogo } from '@/printing/ticket/rasterLogo.ts'

interface TicketListo {
  readonly bytes: Uint8Array
  /** Some picture could not be had, and is missing. */
  readonly sinLogo: boolean
}

export async function generarBytesTicket(datos: DatosTicket, diseno: DisenoTicket): Promise<TicketListo> {
  const piezas = bloquesAEscPos(armarBloquesTicket(datos, diseno), diseno.anchoPapel)
  // Promise.all keeps the order of the pieces, whichever picture loads first. A picture that fails
  // turns into null here, so it cannot reject the whole ticket.
  const partes = await Promise.all(
    piezas.map((pieza) =>
      pieza instanceof Uint8Array
        ? pieza
        : rasterLogo(pieza.url, pieza.ancho, puntosDe(diseno.anchoPapel)).catch((causa) => {
            console.warn('[ticket] logo:', causa)
            return null
          }),
    ),
  )
  return { bytes: unirBytes(partes.filter((parte) => parte !== null)), sinLogo: partes.includes(null) }
}
