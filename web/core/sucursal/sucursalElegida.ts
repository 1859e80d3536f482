import { actualizarSucursalEnPermiso, leerPermisoSinConexion } from '@/core/conexion/permisoGuardado.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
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
    leer(claveSucursalActual(companyId)),
    permiso?.company_id === companyId ? permiso.sucursal_actual : null,
  ]
}

export function recordarSucursal({ userId, companyId }: Puesto, id: string): void {
  try {
    localStorage.setItem(claveSucursalActual(companyId), id)
  } catch {
    // The next visit starts in the first branch.
  }
  actualizarSucursalEnPermiso(userId, companyId, id)
}

export function claveSucursalActual(companyId: string): string {
  return `tavrix-${companyId}-current-branch`
}

function leer(clave: string): string | null {
  try {
    return localStorage.getItem(clave)
  } catch {
    return null
  }
}
