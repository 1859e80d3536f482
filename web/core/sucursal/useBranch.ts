import { createContext, use } from 'react'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import type { Servicio } from '@/core/fechas/jornada.ts'

export interface ValorSucursal {
  /** The branches in which the signed-in person may work. */
  readonly branches: readonly Sucursal[]
  /** Those that have closed, for the administration. Screens on which something is settled or read back add them to `branches`. */
  readonly cerradas: readonly Sucursal[]
  readonly currentBranch: Sucursal | null
  readonly currentBranchId: string | null
  /** Null: the one in which they worked last. */
  readonly setCurrentBranch: (id: string | null) => void
  /** What tells which day the branch serves; see `useJornada`. */
  readonly servicio: Servicio | null
  readonly loading: boolean
  /** For whoever has opened, changed or closed a branch: nobody should go on working in one that is gone. */
  readonly recargarSucursales: () => Promise<void>
}

export const ContextoSucursal = createContext<ValorSucursal | null>(null)

/** The branch that the signed-in person works in. */
export function useBranch(): ValorSucursal {
  const valor = use(ContextoSucursal)
  if (!valor) throw new Error('useBranch must be used within a BranchProvider')
  return valor
}
