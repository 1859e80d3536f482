/*
 * Reads the branches open to a person from the backend and falls back on the copy in the device's
 * offline permit. The role decides the query: administrators get the whole restaurant, everybody
 * else their assigned branches. An answered reading renews the permit, which is what later offline
 * or failed readings return.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { clasificarRespuesta } from '@/core/conexion/clasificarRespuesta.ts'
import { limiteSegunCopia } from '@/core/conexion/limiteDeEspera.ts'
import { guardarSucursalesEnPermiso, leerPermisoSinConexion } from '@/core/conexion/permisoGuardado.ts'
import { evaluarPermiso } from '@/core/conexion/permisoSinConexion.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'

/** Somebody at work in a restaurant. */
export interface Puesto {
  readonly userId: string
  readonly companyId: string
  readonly role: string | null
}

const COLUMNAS = 'id,name,slug,timezone,is_active,whatsapp,address,phone,lat,lng'

/** The branches in which a person may work, for the administration also those that have closed; null when nobody can tell. */
export async function leerSucursales(puesto: Puesto, sinConexion: boolean): Promise<Sucursal[] | null> {
  const guardadas = sucursalesDelPermiso(puesto)
  // Without a usable permit the request is tried even offline, since there is nothing else to
  // return.
  if (sinConexion && guardadas) return guardadas

  // The time limit depends on whether a saved copy could stand in for the answer.
  const limite = limiteSegunCopia(guardadas !== null)
  const respuesta = await (['admin', 'co_admin'].includes(puesto.role ?? '')
    ? todas(puesto.companyId, limite)
    : asignadas(puesto, limite))
  switch (clasificarRespuesta(respuesta)) {
    case 'sinRed':
    case 'rechazada':
      // This is null without a usable permit, which callers must tell apart from an empty list,
      // the answer for somebody who has no branch.
      return guardadas
    case 'contestada':
      // Only open branches are kept: an administrator with three, one of them closed, gets three
      // back here but two from the permit.
      guardarSucursalesEnPermiso(
        puesto.userId,
        puesto.companyId,
        respuesta.sucursales.filter(({ is_active }) => is_active),
      )
      return respuesta.sucursales
  }
}

async function todas(companyId: string, limite: AbortSignal) {
  const respuesta = await clienteBackend
    .from('branches')
    .select(COLUMNAS)
    .eq('company_id', companyId)
    .order('display_order')
    .order('name')
    .abortSignal(limite)
  // A failed query has null data; the spread keeps its other fields for `clasificarRespuesta`, so
  // the empty list is not taken for an answer.
  return { ...respuesta, sucursales: respuesta.data ?? [] }
}

async function asignadas({ userId, companyId }: Puesto, limite: AbortSignal) {
  const respuesta = await clienteBackend
    .from('user_branches')
    .select(`branch:branches(${COLUMNAS},company_id)`)
    .eq('user_id', userId)
    .abortSignal(limite)
  const sucursales = (respuesta.data ?? [])
    .map(({ branch }) => branch)
    // A branch that the person may not read comes as null.
    .filter((sucursal) => sucursal?.is_active && sucursal.company_id === companyId)
  return { ...respuesta, sucursales }
}

function sucursalesDelPermiso({ userId, companyId }: Puesto): Sucursal[] | null {
  const evaluacion = evaluarPermiso(leerPermisoSinConexion(), userId)
  // A permit counts only while it is in force for this person and was issued for this same
  // restaurant.
  if (evaluacion.tipo !== 'vigente' || evaluacion.permiso.company_id !== companyId) return null
  return evaluacion.permiso.branches
}
