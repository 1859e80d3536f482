import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { claveDeSucursal } from '@/printing/claveDeSucursal.ts'
import { impresoraTicket } from '@/printing/impresoraTicket.ts'

const CLAVE = 'qz-kitchen-printer'

/** Goes out on the page when another kitchen printer was chosen on this device. */
export const EVENTO_IMPRESORA_COCINA = 'tavrix:impresora-cocina'

/** Where this device prints kitchen tickets when the branch names no printer. */
export function impresoraCocina(): string | null {
  return recordado(claveDeSucursal(CLAVE)) || null
}

export function elegirImpresoraCocina(destino: string | null): void {
  recordar(claveDeSucursal(CLAVE), destino || null)
  window.dispatchEvent(new Event(EVENTO_IMPRESORA_COCINA))
}

export function impresoraCocinaOTicket(): string | null {
  return impresoraCocina() ?? impresoraTicket()
}
