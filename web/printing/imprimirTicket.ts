import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import type { DatosTicket } from '@/printing/DatosTicket.ts'
import type { DisenoTicket } from '@/printing/DisenoTicket.ts'
import { generarBytesTicket } from '@/printing/ticket/generarBytesTicket.ts'
import { disenoTicketActual } from '@/printing/ticket/normalizarDisenoTicket.ts'
import { imprimirBytes } from '@/printing/transporte/imprimirBytes.ts'

type ResultadoTicket =
  /** `fallback`: some picture could not be had, and the ticket went out without it. */
  { readonly success: true; readonly fallback: boolean } | { readonly success: false; readonly error: string }

/** Prints a customer's ticket in the restaurant's design; it never rejects. */
export async function imprimirTicket(
  destino: string,
  datos: DatosTicket,
  diseno: DisenoTicket = disenoTicketActual(),
): Promise<ResultadoTicket> {
  try {
    const { bytes, sinLogo } = await generarBytesTicket(datos, diseno)
    await imprimirBytes(destino, bytes)
    return { success: true, fallback: sinLogo }
  } catch (causa) {
    return { success: false, error: palabrasDelError(causa, 'Error al imprimir') }
  }
}
