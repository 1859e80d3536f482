import { useState } from 'react'
import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordadoEnPestana, recordarEnPestana } from '@/core/local/memoriaDePestana.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { leerInvitadoGuardado } from '@/ordering/checkout/invitadoGuardado.ts'
import type { LugarDeEntrega } from '@/ordering/entrega/useDireccionDeEntrega.ts'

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
  /** Where he has shown that an address lies. */
  readonly marca: { readonly texto: string; readonly lugar: LugarDeEntrega } | null
}

export type CambiarBorrador = (cambios: Partial<Borrador>) => void

const clave = () => claveAlmacenamiento('checkout', true)

/**
 * Kept as long as the tab is open: whoever comes back from the payment page, or reloads, must not find his delivery turned
 * into an order to pick up.
 */
export function useBorrador(): readonly [Borrador, CambiarBorrador] {
  const [borrador, setBorrador] = useState(leerBorrador)
  const cuenta = useAuth().user?.id
  const [de, setDe] = useState(cuenta)
  if (cuenta !== de) {
    setDe(cuenta)
    // Whoever comes next must not read the last one's address. It is there again when she signs in again.
    if (de) setBorrador(leerBorrador())
  }
  return [
    borrador,
    (cambios) =>
      setBorrador((antes) => {
        const nuevo = { ...antes, ...cambios }
        recordarEnPestana(clave(), JSON.stringify({ ...nuevo, cuenta: leerSesionGuardada()?.user.id }))
        return nuevo
      }),
  ]
}

export function olvidarBorrador(): void {
  recordarEnPestana(clave(), null)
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
    marca: null,
    ...leerGuardado(),
  }
}

function leerGuardado(): Partial<Borrador> {
  try {
    const { cuenta, ...borrador } = JSON.parse(recordadoEnPestana(clave()) ?? '{}')
    return !cuenta || cuenta === leerSesionGuardada()?.user.id ? borrador : {}
  } catch {
    return {}
  }
}
