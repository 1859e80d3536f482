import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { clasificarRespuesta } from '@/core/conexion/clasificarRespuesta.ts'
import { marcarSinConexion } from '@/core/conexion/conexion.ts'
import { limiteSegunCopia } from '@/core/conexion/limiteDeEspera.ts'

/** The restaurant a person belongs to and the role there. Either is null when the backend knows of none. */
export type LecturaPuesto =
  | {
      readonly tipo: 'contestada'
      readonly companyId: string | null
      readonly role: string | null
      readonly nombre: string | null
    }
  | { readonly tipo: 'rechazada' | 'sinRed' }

export async function leerPuesto(userId: string, hayPermiso: boolean): Promise<LecturaPuesto> {
  if (hayPermiso && !navigator.onLine) {
    marcarSinConexion()
    return { tipo: 'sinRed' }
  }
  const perfil = await clienteBackend
    .from('profiles')
    .select('company_id, full_name')
    .eq('user_id', userId)
    .abortSignal(limiteSegunCopia(hayPermiso))
    .maybeSingle()
  const tipoPerfil = clasificarRespuesta(perfil)
  if (tipoPerfil !== 'contestada') return { tipo: tipoPerfil }
  const companyId = perfil.data?.company_id ?? null
  const nombre = perfil.data?.full_name ?? null
  if (!companyId) return { tipo: 'contestada', companyId, role: null, nombre }

  const puesto = await clienteBackend
    .from('user_roles')
    .select('role')
    .eq('user_id', userId)
    .eq('company_id', companyId)
    .abortSignal(limiteSegunCopia(hayPermiso))
    .maybeSingle()
  const tipoPuesto = clasificarRespuesta(puesto)
  if (tipoPuesto !== 'contestada') return { tipo: tipoPuesto }
  return { tipo: 'contestada', companyId, role: puesto.data?.role ?? null, nombre }
}
