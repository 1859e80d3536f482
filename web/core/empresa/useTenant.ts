import { createContext, use } from 'react'
import type { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import type { ContactoEmpresa, Empresa, MarcaEmpresa } from '@/core/empresa/Empresa.ts'
import type { formatearFecha } from '@/core/fechas/formatearFecha.ts'

export interface ValorEmpresa {
  readonly company: Empresa | null
  readonly branding: MarcaEmpresa
  readonly contact: ContactoEmpresa
  /** The zone when the restaurant was set; after a change of branch only `zonaHorariaActiva` knows. */
  readonly timezone: string
  readonly locale: string
  readonly currency: string
  readonly loyaltyName: string
  readonly formatMoney: typeof formatearMoneda
  readonly formatDate: typeof formatearFecha
  readonly loading: boolean
  /** Loads the restaurant's record again, after it was changed. */
  readonly refresh: () => Promise<void>
}

export const ContextoEmpresa = createContext<ValorEmpresa | null>(null)

/** The restaurant that the page belongs to. */
export function useTenant(): ValorEmpresa {
  const valor = use(ContextoEmpresa)
  if (!valor) throw new Error('useTenant must be used within a TenantProvider')
  return valor
}
