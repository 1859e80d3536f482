import { leerPermisoSinConexion } from '@/core/conexion/permisoGuardado.ts'
import { evaluarPermiso } from '@/core/conexion/permisoSinConexion.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'

/** The restaurant that this person may go on working in without network, if it is the one asked for. */
export function empresaDelPermiso(userId: string, companyId: string): Empresa | null {
  const evaluacion = evaluarPermiso(leerPermisoSinConexion(), userId)
  if (evaluacion.tipo !== 'vigente' || evaluacion.permiso.company_id !== companyId) return null
  return evaluacion.permiso.company
}

/**
 * The restaurant of a host as this device last found it. Under any other host the permit lends nothing: the page
 * would show one restaurant at another's address.
 */
export function empresaDelPermisoEnHost(host: string): Empresa | null {
  const permiso = leerPermisoSinConexion()
  return permiso?.host === host ? empresaDelPermiso(permiso.user_id, permiso.company_id) : null
}
