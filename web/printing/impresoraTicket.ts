import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { claveDeSucursal } from '@/printing/claveDeSucursal.ts'

const CLAVE = 'qz-thermal-printer'

/** The destination chosen on this device for the current branch's tickets. */
export function impresoraTicket(): string | null {
  // Chosen before any branch was, it serves all of them.
  return recordado(claveDeSucursal(CLAVE)) ?? recordado(CLAVE)
}

export function elegirImpresoraTicket(destino: string): void {
  recordar(claveDeSucursal(CLAVE), destino)
}
