import { isAuthRetryableFetchError, type User } from '@supabase/supabase-js'
import { autenticacion } from '@/core/backend/autenticacion.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { enviarPorLaLinea } from '@/core/conexion/enviarPorLaLinea.ts'
import { esSitioPlataforma } from '@/core/dominio/esSitioPlataforma.ts'
import { cambiarLlegada, type Llegada } from '@/core/dominio/llegadaPorEnlace.ts'
import { seEsperaEnlace } from '@/core/sesion/enlace/enlacesPedidos.ts'

export type Llaves = Extract<Llegada, { tipo: 'conLlaves' }>

export type Revision =
  | { readonly tipo: 'esperada' | 'invalida' | 'sinRespuesta' }
  /** A customer has confirmed his address. He orders on restaurants' sites, and this page is the platform's. */
  | { readonly tipo: 'deCliente' }
  /** Nobody here has asked for the link; `abierta` is the account that is signed in here, if there is one. */
  | { readonly tipo: 'inesperada'; readonly correo: string; readonly abierta: string | null }

const LIMITE_MS = 15_000

/** Whose keys these are, and whether this device expects them: anybody can send a link with keys to his own account. */
export async function revisarLlaves({ access_token, paraClaveNueva }: Llaves): Promise<Revision> {
  const usuario = await leerUsuario(access_token)
  if (typeof usuario === 'string') return { tipo: usuario }
  if (esSitioPlataforma() && !paraClaveNueva && usuario.user_metadata.is_customer)
    return { tipo: 'deCliente' }
  const aqui = leerSesionGuardada()?.user
  if (aqui?.id === usuario.id || seEsperaEnlace(usuario.email ?? '')) return { tipo: 'esperada' }
  return { tipo: 'inesperada', correo: usuario.email ?? '', abierta: aqui?.email ?? null }
}

/** Not asked through the library: where these keys open nothing, it would sign out whoever works here. */
async function leerUsuario(token: string): Promise<User | 'invalida' | 'sinRespuesta'> {
  try {
    const respuesta = await enviarPorLaLinea(`${direccionBackend()}/auth/v1/user`, {
      headers: { apikey: CLAVE_PUBLICABLE, authorization: `Bearer ${token}` },
      signal: AbortSignal.timeout(LIMITE_MS),
    })
    if (respuesta.ok) return await respuesta.json()
    return respuesta.status < 500 && respuesta.status !== 429 ? 'invalida' : 'sinRespuesta'
  } catch {
    // No network, or something that is not the backend answered in its place.
    return 'sinRespuesta'
  }
}

/** Signs in with the keys, in the place of whoever is signed in here. */
export async function abrirConLlaves(llaves: Llaves): Promise<'abierta' | 'invalida' | 'sinRespuesta'> {
  const { access_token, refresh_token, paraClaveNueva } = llaves
  const { error } = await autenticacion.setSession({ access_token, refresh_token })
  if (error) return isAuthRetryableFetchError(error) ? 'sinRespuesta' : 'invalida'
  const { data: equipo } = await clienteBackend
    .rpc('cuenta_probada')
    .abortSignal(AbortSignal.timeout(LIMITE_MS))
  cambiarLlegada({ tipo: 'abierta', paraClaveNueva, equipo })
  return 'abierta'
}

export function rechazarLlaves({ access_token }: Llaves): void {
  cambiarLlegada(null)
  // Nobody will use this session. Where it cannot be ended now, its keys are forgotten all the same.
  void autenticacion.admin.signOut(access_token, 'local').catch(() => {})
}
