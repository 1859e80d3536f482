import { type ReactNode, useMemo } from 'react'
import {
  fijarPuntoReferencia,
  fijarServicioActual,
  fijarSucursalActual,
  fijarZonaHorariaSucursal,
} from '@/core/empresa/sucursalActual.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import type { Puesto } from '@/core/sucursal/leerSucursales.ts'
import { puntoDeReferencia } from '@/core/sucursal/puntoDeReferencia.ts'
import { ContextoSucursal } from '@/core/sucursal/useBranch.ts'
import { useServicio } from '@/core/sucursal/useServicio.ts'
import { useSucursales } from '@/core/sucursal/useSucursales.ts'

/** Knows in which branches the signed-in person may work, and in which one they do. */
export function BranchProvider({ children }: { readonly children: ReactNode }) {
  const sesion = useAuth()
  const { company } = useTenant()
  const userId = sesion.user?.id
  const { role, companyId } = sesion
  const trabajaAqui = company?.id === companyId
  const puesto = useMemo<Puesto | null>(
    // On another restaurant's site the staff are visitors like everybody else. A kitchen's tablet has no role.
    () => (userId && companyId && trabajaAqui ? { userId, companyId, role } : null),
    [userId, role, companyId, trabajaAqui],
  )
  const { lista, elegida, actual, cargando, elegir, cargar } = useSucursales(puesto, sesion.sinConexion)
  const servicio = useServicio(actual?.id)

  // Set while rendering, so that every date drawn below is in the branch's time zone.
  fijarZonaHorariaSucursal(actual?.timezone)
  fijarServicioActual(servicio)
  fijarSucursalActual(actual?.id)
  fijarPuntoReferencia(puntoDeReferencia(actual ? [actual, ...lista] : lista))

  const loading = sesion.loading || sesion.roleLoading || cargando
  const valor = useMemo(
    () => ({
      branches: lista.filter(({ is_active }) => is_active),
      cerradas: lista.filter(({ is_active }) => !is_active),
      currentBranch: actual,
      currentBranchId: elegida,
      setCurrentBranch: elegir,
      servicio,
      loading,
      recargarSucursales: cargar,
    }),
    [lista, actual, elegida, elegir, servicio, loading, cargar],
  )
  return <ContextoSucursal value={valor}>{children}</ContextoSucursal>
}
