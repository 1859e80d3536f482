/*
 * Searches the local network for receipt printers through the cash-register app, and tells
 * beforehand whether that app offers the search.
 */
import { mensajeErrorImpresion } from '@/printing/transporte/mensajeErrorImpresion.ts'
import { type ImpresoraDeRed, puenteCaja } from '@/printing/transporte/puenteCaja.ts'

export function puedeBuscarEnRed(): boolean {
  return typeof puenteCaja()?.buscarImpresorasRed === 'function'
}

/** The receipt printers that answer in this computer's network. */
export async function buscarComanderasEnRed(): Promise<ImpresoraDeRed[]> {
  const puente = puenteCaja()
  if (!puente?.buscarImpresorasRed) {
    throw new Error('Buscar en la red solo funciona en la app Tavrix Caja.')
  }
  try {
    return await puente.buscarImpresorasRed()
  } catch (causa) {
    // Strips the app shell's wrapping from the message; the original error stays reachable as
    // `cause`.
    throw new Error(mensajeErrorImpresion(causa), { cause: causa })
  }
}
