import { useState } from 'react'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { leerInvitadoGuardado } from '@/ordering/checkout/invitadoGuardado.ts'

/** What the customer has said of his order so far. */
export interface Borrador {
  readonly tipo: 'pickup' | 'delivery'
  /** How he wants to pay; null until he says so. */
  readonly pago: string | null
  readonly nombre: string
  readonly telefono: string
  readonly notas: string
  /** The id of the saved address, empty for a new one; null until he chooses. */
  readonly direccionGuardada: string | null
  readonly direccion: string
  readonly referencias: string
}

export type CambiarBorrador = (cambios: Partial<Borrador>) => void

const clave = () => claveAlmacenamiento('checkout', true)

/**
 * Kept as long as the tab is open: whoever comes back from the payment page, or reloads, must not find his delivery turned
 * into an order to pick up.
 */
export function useBorrador(): readonly [Borrador, CambiarBorrador] {
  const [borrador, setBorrador] = useState(leerBorrador)
  return [
    borrador,
    (cambios) =>
      setBorrador((antes) => {
        const nuevo = { ...antes, ...cambios }
        guardar(JSON.stringify(nuevo))
        return nuevo
      }),
  ]
}

export function olvidarBorrador(): void {
  guardar(null)
}

function leerBorrador(): Borrador {
  const { name = '', phone = '' } = leerInvitadoGuardado()
  return {
    tipo: 'pickup',
    pago: null,
    nombre: name,
    telefono: phone,
    notas: '',
    direccionGuardada: null,
    direccion: '',
    referencias: '',
    ...leerGuardado(),
  }
}

function leerGuardado(): Partial<Borrador> {
  try {
    return JSON.parse(sessionStorage.getItem(clave()) ?? '{}')
  } catch {
    return {}
  }
}

function guardar(texto: string | null): void {
  try {
    if (texto === null) sessionStorage.removeItem(clave())
    else sessionStorage.setItem(clave(), texto)
  } catch {
    // Without storage it lasts as long as the page.
  }
}
