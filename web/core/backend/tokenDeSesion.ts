import type { Session } from '@supabase/supabase-js'
import { renovarSesion } from '@/core/backend/renovarSesion.ts'
import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'

/** A session is renewed in the last part of its life: of an hour, the last two minutes. */
const PARTE_FINAL = 1 / 30

/**
 * The signed-in person's token for a request; null when nobody is signed in.
 *
 * When the token has run out and cannot be renewed, this fails like any request without network. Sent with the public
 * key instead, a sale would be refused for good.
 */
export async function tokenDeSesion(): Promise<string | null> {
  const sesion = leerSesionGuardada()
  if (!sesion) return null
  const resta = segundosDeVida(sesion)
  if (resta > 0) {
    if (resta < sesion.expires_in * PARTE_FINAL) void renovarSesion()
    return sesion.access_token
  }
  const renovacion = await renovarSesion()
  switch (renovacion.tipo) {
    case 'renovada':
      return renovacion.sesion.access_token
    case 'sinRespuesta':
      throw sesionSinRespuesta()
    case 'terminada':
      // The backend answers this token with "expired", which callers do not take for a refusal of their work.
      return sesion.access_token
  }
}

export function sesionSinRespuesta(): TypeError {
  return new TypeError('Failed to fetch: the session could not be renewed')
}

function segundosDeVida({ expires_at = 0, expires_in }: Session): number {
  const resta = expires_at - Date.now() / 1000
  // Longer than a whole life: the device's clock was set back since the token came.
  return resta > expires_in + 1 ? 0 : resta
}
