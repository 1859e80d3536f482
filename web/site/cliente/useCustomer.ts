import { createContext, use } from 'react'
import type { DatosCliente } from '@/site/cliente/Cliente.ts'

export interface ValorCliente extends DatosCliente {
  /** Somebody has signed in who does not belong to any restaurant's staff. */
  readonly isCustomer: boolean
  readonly loading: boolean
  /** The last load failed; what was there before still stands. */
  readonly error: boolean
  /** Reads everything again, after a change. It never fails. */
  readonly refresh: () => Promise<void>
}

export const ContextoCliente = createContext<ValorCliente | null>(null)

/** The customer who has signed in, with club and addresses. */
export function useCustomer(): ValorCliente {
  const valor = use(ContextoCliente)
  if (!valor) throw new Error('useCustomer must be used within a CustomerProvider')
  return valor
}
