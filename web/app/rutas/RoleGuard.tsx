import { Fragment, type ReactNode, useState } from 'react'
import { Navigate } from 'react-router'
import { decidirAcceso } from '@/app/rutas/decidirAcceso.ts'
import { usePregunta } from '@/app/rutas/usePregunta.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { CuentaSinAcceso } from '@/core/sesion/CuentaSinAcceso.tsx'
import type { Rol } from '@/core/sesion/Rol.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'

interface RoleGuardProps {
  readonly allowedRoles: readonly Rol[]
  /** The screen serves all branches alike, and stays as it is when the person changes to another one. */
  readonly paraTodas?: boolean
  readonly children: ReactNode
}

/** Shows a staff screen to the roles that it is meant for, and takes everybody else to where their work is. */
export function RoleGuard({ allowedRoles, paraTodas, children }: RoleGuardProps) {
  const { user, role, companyId, loading, roleLoading } = useAuth()
  const sucursal = useCambiosDeSucursal()
  const cargando = loading || (user !== null && roleLoading)
  const esPlataforma = usePregunta(
    ['is_platform_admin', user?.id],
    user !== null && !cargando && (!role || !companyId),
    async (limite) => (await clienteBackend.rpc('is_platform_admin').abortSignal(limite)).data === true,
  )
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
      return <Fragment key={paraTodas ? 'todas' : sucursal}>{children}</Fragment>
  }
}

/**
 * Counts how often the person has changed to another branch. As the screen's key it builds the screen anew, so that
 * nothing of the last branch stays on it.
 */
function useCambiosDeSucursal(): number {
  const { currentBranchId } = useBranch()
  const [ultima, setUltima] = useState(currentBranchId)
  const [cambios, setCambios] = useState(0)
  if (currentBranchId && currentBranchId !== ultima) {
    setUltima(currentBranchId)
    if (ultima) setCambios(cambios + 1)
  }
  return cambios
}
