import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import { enviarPorLaLinea } from '@/core/conexion/enviarPorLaLinea.ts'
import type { Llegada } from '@/core/dominio/llegadaPorEnlace.ts'

export type EnlaceSinUsar = Extract<Llegada, { tipo: 'sinUsar' }>

const LIMITE_MS = 15_000

/**
 * What a link opens, which it does once; null when nobody has answered. Not asked through the library: it would sign out
 * whoever works here before anybody has seen whose account that is.
 */
export async function usarEnlace({ token_hash, clase }: EnlaceSinUsar): Promise<Llegada | null> {
  try {
    const respuesta = await enviarPorLaLinea(`${direccionBackend()}/auth/v1/verify`, {
      method: 'POST',
      headers: { apikey: CLAVE_PUBLICABLE, 'content-type': 'application/json' },
      body: JSON.stringify({ token_hash, type: clase }),
      signal: AbortSignal.timeout(LIMITE_MS),
    })
    if (respuesta.status >= 500 || respuesta.status === 429) return null
    if (!respuesta.ok) return { tipo: 'fallida' }
    const { access_token, refresh_token } = await respuesta.json()
    if (!access_token) return { tipo: 'aMedias' }
    return { tipo: 'conLlaves', access_token, refresh_token, paraClaveNueva: clase === 'recovery' }
  } catch {
    // No network, or something that is not the backend answered in its place.
    return null
  }
}
