import { Fragment, type ReactNode, useMemo, useState } from 'react'
import { Navigate } from 'react-router'
import { decidirAcceso } from '@/app/rutas/decidirAcceso.ts'
import { CuentaSinAcceso } from '@/core/sesion/CuentaSinAcceso.tsx'
import type { Rol } from '@/core/sesion/Rol.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useEsPlataforma } from '@/core/sesion/useEsPlataforma.ts'
import { ContextoSucursal, useBranch } from '@/core/sucursal/useBranch.ts'
import { VolverALaAbierta } from '@/core/sucursal/VolverALaAbierta.tsx'
import { PaginaCargando } from '@/ui/Cargando.tsx'

interface RoleGuardProps {
  readonly allowedRoles: readonly Rol[]
  /** The screen serves all branches alike, and stays as it is when the person changes to another one. */
  readonly paraTodas?: boolean
  /** Something is settled or read back there, and the administration can choose branches that have closed. */
  readonly conCerradas?: boolean
  readonly sinSucursal?: boolean
  readonly children: ReactNode
}

/** Roles whose work all happens in a branch. Without one, tables and accounts would look as if there were none. */
const EN_UNA_SUCURSAL: readonly (string | null)[] = [
  'encargado',
  'cajero',
  'mesero',
  'cocinero',
  'sin_rol',
] satisfies Rol[]

/** Shows a staff screen to the roles that it is meant for, and takes everybody else to where their work is. */
export function RoleGuard({ allowedRoles, paraTodas, conCerradas, sinSucursal, children }: RoleGuardProps) {
  const { user, role, companyId, loading, roleLoading } = useAuth()
  const sucursal = useBranch()
  const { currentBranch, currentBranchId, loading: buscandoSucursal } = sucursal
  const elegibles = useMemo(
    () => (conCerradas ? { ...sucursal, branches: [...sucursal.branches, ...sucursal.cerradas] } : sucursal),
    [conCerradas, sucursal],
  )
  const cambiosDeSucursal = useCambiosDeSucursal(currentBranchId)
  const cargando = loading || (user !== null && roleLoading)
  const esPlataforma = useEsPlataforma()
  const acceso = decidirAcceso(
    { conSesion: user !== null, cargando, role, companyId, esPlataforma },
    allowedRoles,
  )
  switch (acceso.tipo) {
    case 'esperar':
      return <PaginaCargando />
    case 'ir':
      return <Navigate to={acceso.ruta} replace />
    case 'rolDesconocido':
      return <CuentaSinAcceso />
    case 'pasar':
      if (!sinSucursal && !currentBranchId && !buscandoSucursal && EN_UNA_SUCURSAL.includes(role)) {
        return <CuentaSinAcceso falta="una sucursal" />
      }
      if (currentBranch && !currentBranch.is_active && !conCerradas) return <VolverALaAbierta />
      return (
        <ContextoSucursal value={elegibles}>
          <Fragment key={paraTodas ? 'todas' : cambiosDeSucursal}>{children}</Fragment>
        </ContextoSucursal>
      )
  }
}

/**
 * Counts how often the person has changed to another branch. As the screen's key it builds the screen anew, so that
 * nothing of the last branch stays on it.
 */
function useCambiosDeSucursal(currentBranchId: string | null): number {
  const [ultima, setUltima] = useState(currentBranchId)
  const [cambios, setCambios] = useState(0)
  if (currentBranchId && currentBranchId !== ultima) {
    setUltima(currentBranchId)
    if (ultima) setCambios(cambios + 1)
  }
  return cambios
}
