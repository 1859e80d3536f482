import { actualizarSucursalEnPermiso, leerPermisoSinConexion } from '@/core/conexion/permisoGuardado.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import type { Puesto } from '@/core/sucursal/leerSucursales.ts'

/** The first of the wished-for branches in which the person may still work, else the first of all. */
export function elegirSucursal(
  sucursales: readonly Sucursal[],
  deseadas: readonly (string | null | undefined)[],
): string | null {
  const posible = deseadas.find((id) => sucursales.some((sucursal) => sucursal.id === id))
  return posible ?? sucursales[0]?.id ?? null
}

/** The branches last chosen on this device for this restaurant, the likelier one first. */
export function sucursalesRecordadas({ companyId }: Puesto): (string | null)[] {
  const permiso = leerPermisoSinConexion()
  return [
    recordado(claveSucursalActual(companyId)),
    permiso?.company_id === companyId ? permiso.sucursal_actual : null,
  ]
}

export function recordarSucursal({ userId, companyId }: Puesto, id: string): void {
  recordar(claveSucursalActual(companyId), id)
  actualizarSucursalEnPermiso(userId, companyId, id)
}

export function claveSucursalActual(companyId: string): string {
  return `tavrix-${companyId}-current-branch`
}
