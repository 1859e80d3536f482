import { AuthClient } from '@supabase/supabase-js'
import { CLAVE_PUBLICABLE, claveSesionBackend, direccionBackend } from '@/core/backend/direccionBackend.ts'
import { almacenDeSesion } from '@/core/backend/sesionGuardada.ts'

/** The limit of each request: nobody looks at a busy button for longer. */
const LIMITE_MS = 15_000

/** Signing in and out, and all else that concerns the person's account. */
export const autenticacion = new AuthClient({
  url: `${direccionBackend()}/auth/v1`,
  headers: { apikey: CLAVE_PUBLICABLE, Authorization: `Bearer ${CLAVE_PUBLICABLE}` },
  storageKey: claveSesionBackend() ?? undefined,
  storage: almacenDeSesion,
  autoRefreshToken: false,
  // Anybody can write an address with a session in it: `EntrarPorEnlace` asks first.
  detectSessionInUrl: false,
  fetch: (destino, opciones) => fetch(destino, { signal: AbortSignal.timeout(LIMITE_MS), ...opciones }),
})
