import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { claveDeSucursal } from '@/printing/claveDeSucursal.ts'

const CLAVE = 'qz-thermal-printer'

/** Goes out on the page when another ticket printer was chosen on this device: the kitchen may print there too. */
export const EVENTO_IMPRESORA_TICKET = 'tavrix:impresora-ticket'

/** The destination chosen on this device for the current branch's tickets. */
export function impresoraTicket(): string | null {
  // Chosen before any branch was, it serves all of them.
  return recordado(claveDeSucursal(CLAVE)) ?? recordado(CLAVE)
}

export function elegirImpresoraTicket(destino: string): void {
  recordar(claveDeSucursal(CLAVE), destino)
  window.dispatchEvent(new Event(EVENTO_IMPRESORA_TICKET))
}
