import type { Session } from '@supabase/supabase-js'
import { autenticacion } from '@/core/backend/autenticacion.ts'
import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import {
  anunciarSesion,
  borrarSesionGuardada,
  guardarSesion,
  leerSesionGuardada,
} from '@/core/backend/sesionGuardada.ts'
import { enviarPorLaLinea } from '@/core/conexion/enviarPorLaLinea.ts'

type Renovacion =
  { readonly tipo: 'renovada'; readonly sesion: Session } | { readonly tipo: 'sinRespuesta' | 'terminada' }

const LIMITE_MS = 5_000
/** The pause after a failed renewal: without it every request of a screen would ask a busy backend again. */
const DESCANSO_MS = 5_000

/** Only these codes say that a session is over. A busy gateway, or a hotel's sign-in page, says nothing about it. */
const FIN_DE_SESION = new Set([
  'refresh_token_not_found',
  'refresh_token_already_used',
  'session_not_found',
  'session_expired',
  'user_not_found',
  'user_banned',
])

let enCurso: Promise<Renovacion> | null = null
let ocupadaHasta = 0

/** Trades the stored session for a fresh one. It never waits longer than its own limit. */
export function renovarSesion(): Promise<Renovacion> {
  enCurso ??= renovar().finally(() => {
    enCurso = null
  })
  return enCurso
}

async function renovar(): Promise<Renovacion> {
  const vieja = leerSesionGuardada()
  if (!vieja) return { tipo: 'terminada' }
  const respuesta = await pedirNueva(vieja.refresh_token)

  // Meanwhile another tab may have renewed it, or somebody signed out here: what they left behind counts.
  const guardada = leerSesionGuardada()
  if (guardada?.refresh_token !== vieja.refresh_token) {
    return guardada?.user.id === vieja.user.id
      ? { tipo: 'renovada', sesion: guardada }
      : { tipo: 'terminada' }
  }
  if (respuesta === 'sinRespuesta') return { tipo: respuesta }
  if (respuesta === 'terminada') {
    borrarSesionGuardada()
    // Nothing is left to sign out: the library only tells everybody who follows the session, in every tab.
    await autenticacion.signOut({ scope: 'local' })
    return { tipo: respuesta }
  }
  guardarSesion(respuesta)
  const sesion = leerSesionGuardada() ?? respuesta
  anunciarSesion(sesion)
  return { tipo: 'renovada', sesion }
}

async function pedirNueva(refresh_token: string): Promise<Session | 'sinRespuesta' | 'terminada'> {
  if (performance.now() < ocupadaHasta) return 'sinRespuesta'
  try {
    // Should the answer get lost, the backend takes the same token once more.
    const respuesta = await enviarPorLaLinea(`${direccionBackend()}/auth/v1/token?grant_type=refresh_token`, {
      method: 'POST',
      headers: {
        apikey: CLAVE_PUBLICABLE,
        'content-type': 'application/json',
        'x-supabase-api-version': '2024-01-01',
      },
      body: JSON.stringify({ refresh_token }),
      signal: AbortSignal.timeout(LIMITE_MS),
    })
    const cuerpo: Partial<Session> & { code?: string } = await respuesta.json()
    if (respuesta.ok && cuerpo.access_token && cuerpo.user) return cuerpo as Session
    if (FIN_DE_SESION.has(cuerpo.code ?? '')) return 'terminada'
    ocupadaHasta = performance.now() + DESCANSO_MS
  } catch {
    // No network, or something that is not the backend answered in its place.
  }
  return 'sinRespuesta'
}
