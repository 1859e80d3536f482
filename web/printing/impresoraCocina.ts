import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { claveDeSucursal } from '@/printing/claveDeSucursal.ts'
import { impresoraTicket } from '@/printing/impresoraTicket.ts'

const CLAVE = 'qz-kitchen-printer'

/**
 * Stored in place of a printer's name: the kitchen prints where the tickets come out, whichever printer that is by
 * then.
 */
export const LA_DE_TICKETS = ''

/** Goes out on the page when another kitchen printer was chosen on this device. */
export const EVENTO_IMPRESORA_COCINA = 'tavrix:impresora-cocina'

/** The kitchen printer chosen on this device; null until somebody has chosen. */
export function eleccionDeCocina(): string | null {
  return recordado(claveDeSucursal(CLAVE))
}

/**
 * Where this device prints kitchen tickets when the branch names no printer. The tickets' printer only counts once
 * somebody has said so: else every till that prints tickets would take rounds away from the kitchen's own printer.
 */
export function impresoraCocina(): string | null {
  const eleccion = eleccionDeCocina()
  return eleccion === LA_DE_TICKETS ? impresoraTicket() : eleccion
}

export function elegirImpresoraCocina(eleccion: string): void {
  recordar(claveDeSucursal(CLAVE), eleccion)
  window.dispatchEvent(new Event(EVENTO_IMPRESORA_COCINA))
}

export function impresoraCocinaOTicket(): string | null {
  return impresoraCocina() ?? impresoraTicket()
}
