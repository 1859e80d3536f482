import { createClient } from '@supabase/supabase-js'
import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import type { Database } from '@/core/backend/esquema.ts'
import { notarRecuperacion } from '@/core/backend/recuperacionClave.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'

/** The one road to the backend: tables, functions, sign-in, change feeds and files. */
export const clienteBackend = createClient<Database>(direccionBackend(), CLAVE_PUBLICABLE, {
  global: { fetch: pedirConEmpresa },
  // The client's own repetitions would keep a till waiting for seconds before it learns that it is off line.
  db: { retry: false },
})

clienteBackend.auth.onAuthStateChange((evento) => {
  if (evento === 'PASSWORD_RECOVERY') notarRecuperacion()
})

/** The row policies show a visitor the data of the restaurant that the request names, and of no other. */
function pedirConEmpresa(destino: RequestInfo | URL, opciones?: RequestInit): Promise<Response> {
  const empresa = idEmpresaActual()
  if (!empresa) return fetch(destino, opciones)
  const headers = new Headers(opciones?.headers)
  headers.set('x-tavrix-empresa', empresa)
  return fetch(destino, { ...opciones, headers })
}
