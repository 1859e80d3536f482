import { createClient } from '@supabase/supabase-js'
import { autenticacion } from '@/core/backend/autenticacion.ts'
import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import type { Database } from '@/core/backend/esquema.ts'
import { pedirDatos } from '@/core/backend/pedirDatos.ts'
import { seguirSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { tokenDeSesion } from '@/core/backend/tokenDeSesion.ts'
import { alVolverLaRed } from '@/core/conexion/alVolverLaRed.ts'

/** The one road to the backend: tables, functions, sign-in, change feeds and files. */
export const clienteBackend = createClient<Database>(direccionBackend(), CLAVE_PUBLICABLE, {
  accessToken: tokenDeSesion,
  global: { fetch: pedirDatos },
  // The client's own repetitions would keep a till waiting for seconds before it learns that it is off line.
  db: { retry: false, timeout: 60_000 },
})
clienteBackend.auth = autenticacion

autenticacion.onAuthStateChange(renovarTokenDeCanales)
seguirSesionGuardada(renovarTokenDeCanales)
alVolverLaRed(reabrirCanales)

/** The backend closes a channel whose token runs out. */
function renovarTokenDeCanales(): void {
  void clienteBackend.realtime.setAuth()
}

/** Change feeds that a dead line has swallowed would seem open for another minute, and hear nothing. */
async function reabrirCanales(): Promise<void> {
  const { realtime } = clienteBackend
  if (realtime.getChannels().length === 0) return
  await realtime.disconnect()
  realtime.connect()
}
