import { telefonoDiezDigitos } from '@/core/texto/telefono.ts'

/** Who gets a delivery, and where. Captured without network, both ids are empty. */
export interface ClienteDomicilio {
  readonly customerId: string
  readonly customerName: string
  readonly customerPhone: string
  readonly addressId: string
  readonly address: string
  readonly crossStreets: string | null
  readonly addressNotes: string | null
}

/** A delivery as the cashier types it. */
export interface DomicilioEscrito {
  readonly telefono: string
  readonly nombre: string
  /** About the customer. */
  readonly notas: string
  readonly direccion: string
  readonly calles: string
  /** About the address. */
  readonly referencias: string
}

export const NADA_ESCRITO: DomicilioEscrito = {
  telefono: '',
  nombre: '',
  notas: '',
  direccion: '',
  calles: '',
  referencias: '',
}

/** What was typed; null while name or address are missing. */
export function domicilioEscrito(escrito: DomicilioEscrito): ClienteDomicilio | null {
  const customerName = escrito.nombre.trim()
  const address = escrito.direccion.trim()
  if (!customerName || !address) return null
  return {
    customerId: '',
    customerName,
    // "La de siempre" is no number, yet the driver may know what it means.
    customerPhone: telefonoDiezDigitos(escrito.telefono) || escrito.telefono.trim(),
    addressId: '',
    address,
    crossStreets: escrito.calles.trim() || null,
    addressNotes: escrito.referencias.trim() || null,
  }
}
