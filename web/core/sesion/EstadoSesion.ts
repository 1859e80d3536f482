import type { AuthChangeEvent, Session, User } from '@supabase/supabase-js'
import type { EvaluacionPermiso } from '@/core/conexion/permisoSinConexion.ts'
import type { LecturaPuesto } from '@/core/sesion/leerPuesto.ts'

/** What the client knows about the person in front of it. */
export type EstadoSesion = { readonly fase: 'iniciando' | 'cerrada' } | SesionIniciada

type SesionIniciada = { readonly sesion: Session } & (
  | { readonly fase: 'confirmando' }
  | { readonly fase: 'abierta'; readonly companyId: string | null; readonly role: string | null }
  /** Neither the backend nor a permit says who this is: the person has no rights until the backend is asked again. */
  | { readonly fase: 'sinConfirmar' }
  /** The backend cannot be reached; restaurant and role are those of the permit. */
  | { readonly fase: 'sinConexion'; readonly companyId: string; readonly role: string }
  | { readonly fase: 'permisoVencido' }
)

/** What screens read of the session's state. */
export interface ResumenSesion {
  readonly user: User | null
  readonly session: Session | null
  readonly role: string | null
  readonly companyId: string | null
  /** Nothing is decided yet. */
  readonly loading: boolean
  readonly roleLoading: boolean
  /** The backend could not be asked about the role. Without this mark, a missing role means that there is none. */
  readonly sinConfirmar: boolean
  readonly sinConexion: boolean
  /** Off line for longer than the permit allows. */
  readonly permisoVencido: boolean
}

export function resumirSesion(estado: EstadoSesion): ResumenSesion {
  const session = 'sesion' in estado ? estado.sesion : null
  const { role, companyId } = 'role' in estado ? estado : { role: null, companyId: null }
  return {
    user: session?.user ?? null,
    session,
    role,
    companyId,
    loading: estado.fase === 'iniciando',
    roleLoading: estado.fase === 'confirmando',
    sinConfirmar: estado.fase === 'sinConfirmar',
    sinConexion: estado.fase === 'sinConexion' || estado.fase === 'permisoVencido',
    permisoVencido: estado.fase === 'permisoVencido',
  }
}

/** What the backend client's news about the session comes to, and whether the role is to be confirmed after it. */
export function trasEvento(
  estado: EstadoSesion,
  evento: AuthChangeEvent,
  sesion: Session | null,
): { estado: EstadoSesion; confirmar: 'no' | 'ahora' | 'conPausa' } {
  if (!sesion) return { estado: { fase: 'cerrada' }, confirmar: 'no' }
  const mismaPersona = 'sesion' in estado && estado.sesion.user.id === sesion.user.id
  if (!mismaPersona || estado.fase === 'sinConfirmar') {
    return { estado: { fase: 'confirmando', sesion }, confirmar: 'ahora' }
  }
  // Screens load anew when the person's object changes, which a renewed token is no reason for.
  const cambioDatos = evento === 'USER_UPDATED'
  const renovada = cambioDatos ? sesion : { ...sesion, user: estado.sesion.user }
  return {
    estado: { ...estado, sesion: renovada },
    // The permit to work without network counts from the last time that the backend has confirmed the role.
    confirmar: porConfirmar(estado)
      ? 'conPausa'
      : cambioDatos || evento === 'TOKEN_REFRESHED'
        ? 'ahora'
        : 'no',
  }
}

/** What the backend's answer about restaurant and role comes to, or its silence. */
export function trasLectura(
  estado: SesionIniciada,
  lectura: LecturaPuesto,
  permiso: EvaluacionPermiso,
): SesionIniciada {
  const { sesion, fase } = estado
  if (lectura.tipo === 'contestada') {
    return { fase: 'abierta', sesion, companyId: lectura.companyId, role: lectura.role }
  }
  // Whoever works already goes on with what is known. A backend in trouble says no more about a person than none.
  return fase === 'confirmando' || fase === 'sinConfirmar' ? segunPermiso(sesion, permiso) : estado
}

export function segunPermiso(sesion: Session, permiso: EvaluacionPermiso): SesionIniciada {
  switch (permiso.tipo) {
    case 'vigente': {
      const { company_id, role } = permiso.permiso
      return { fase: 'sinConexion', sesion, companyId: company_id, role }
    }
    case 'vencido':
      return { fase: 'permisoVencido', sesion }
    case 'ninguno':
      return { fase: 'sinConfirmar', sesion }
  }
}

/** Whether the backend still has to say who this is. */
export function porConfirmar({ fase }: EstadoSesion): boolean {
  return fase === 'sinConfirmar' || fase === 'sinConexion' || fase === 'permisoVencido'
}

/** Whether what the page has loaded so far belonged to somebody else, or to another restaurant. */
export function cambiaDeManos(antes: EstadoSesion, despues: EstadoSesion): boolean {
  const previa = resumirSesion(antes)
  const nueva = resumirSesion(despues)
  return (
    (previa.user !== null && previa.user.id !== nueva.user?.id) ||
    (previa.companyId !== null && previa.companyId !== nueva.companyId)
  )
}
