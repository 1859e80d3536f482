import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { claveDeSucursal } from '@/printing/claveDeSucursal.ts'

const CLAVE = 'qz-thermal-printer'

/** Goes out on the page when another ticket printer was chosen on this device: the kitchen may print there too. */
export const EVENTO_IMPRESORA_TICKET = 'tavrix:impresora-ticket'

/** The destination chosen on this device for the current branch's tickets. */
export function impresoraTicket(): string | null {
  // A printer that was chosen before any branch was serves all branches.
  return recordado(claveDeSucursal(CLAVE)) ?? recordado(CLAVE)
}

export function elegirImpresoraTicket(destino: string): void {
  recordar(claveDeSucursal(CLAVE), destino)
  window.dispatchEvent(new Event(EVENTO_IMPRESORA_TICKET))
}
