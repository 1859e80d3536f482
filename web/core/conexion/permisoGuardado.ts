import {
  interpretarPermiso,
  type PermisoSinConexion,
  type RolConfirmado,
  renovarPermiso,
} from '@/core/conexion/permisoSinConexion.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'

const CLAVE = claveAlmacenamiento('permiso-sin-conexion')

export function leerPermisoSinConexion(): PermisoSinConexion | null {
  return interpretarPermiso(recordado(CLAVE))
}

export function guardarPermisoSinConexion(rol: RolConfirmado, ahora = Date.now()): void {
  escribir(renovarPermiso(leerPermisoSinConexion(), rol, ahora))
}

export function borrarPermisoSinConexion(): void {
  recordar(CLAVE, null)
}

/** A person's name as this device last heard it. */
export function nombreEnPermiso(userId: string | undefined): string | null {
  const permiso = leerPermisoSinConexion()
  return permiso && permiso.user_id === userId ? permiso.perfil.full_name : null
}

/** Remembers the restaurant's record and, when it was found through the page's address, that address. */
export function actualizarEmpresaEnPermiso(empresa: Empresa, host?: string | null): void {
  const permiso = leerPermisoSinConexion()
  if (permiso?.company_id !== empresa.id) return
  escribir({ ...permiso, company: empresa, host: host === undefined ? permiso.host : host })
}

export function guardarSucursalesEnPermiso(
  userId: string,
  companyId: string,
  branches: Sucursal[],
  actual?: string | null,
): void {
  const permiso = permisoDe(userId, companyId)
  if (permiso) escribir({ ...permiso, branches, sucursal_actual: actual || permiso.sucursal_actual })
}

export function actualizarSucursalEnPermiso(userId: string, companyId: string, actual: string): void {
  const permiso = permisoDe(userId, companyId)
  if (permiso && permiso.sucursal_actual !== actual) escribir({ ...permiso, sucursal_actual: actual })
}

function permisoDe(userId: string, companyId: string): PermisoSinConexion | null {
  const permiso = leerPermisoSinConexion()
  return permiso?.user_id === userId && permiso.company_id === companyId ? permiso : null
}

function escribir(permiso: PermisoSinConexion): void {
  recordar(CLAVE, JSON.stringify(permiso))
}
