import { createClient } from '@supabase/supabase-js'
import { expect, vi } from 'vitest'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'

/** As much of the test server as is used here; its own types belong to another program. */
export interface BackendReal {
  readonly url: string
  readonly claves: { readonly publica: string; readonly servicio: string }
  readonly base: {
    consultar<Fila>(texto: string, valores?: readonly unknown[]): Promise<Fila[]>
    ejecutar(guion: string): Promise<void>
  }
  cerrar(): Promise<void>
}

/** The restaurant whose admin is signed in. */
export const EMPRESA_REAL = '00000000-0000-4000-8000-000000000000'

interface Pregunta {
  readonly ruta: string
  readonly cuerpo: unknown
}

/**
 * A backend of one's own, with an admin signed in to the client. `llega` hears each request once it has been answered and
 * tells whether the answer arrives.
 */
export async function abrirBackendReal(
  llega: (pregunta: Pregunta) => boolean = () => true,
): Promise<BackendReal> {
  const { abrirServidorDePrueba } = await vi.importActual<{
    abrirServidorDePrueba(carpetaSupabase: string): Promise<BackendReal>
  }>('../../../server/pruebas/servidor.ts')
  const servidor = await abrirServidorDePrueba('supabase')
  const cuenta = { email: 'ana@prueba.test', password: 'una-clave-larga' }
  const { auth } = createClient(servidor.url, servidor.claves.servicio, { auth: { persistSession: false } })
  const { data } = await auth.admin.createUser({ ...cuenta, email_confirm: true })
  await servidor.base.ejecutar(`
    insert into companies (id, slug, name) values ('${EMPRESA_REAL}', 'una', 'Una');
    select equipo_guardar('${EMPRESA_REAL}', '${data.user?.id}', 'Ana', null, 'admin')`)
  const red = fetch
  vi.stubGlobal('fetch', async (destino: string | URL, opciones?: RequestInit) => {
    const { pathname: ruta, search } = new URL(String(destino))
    const headers = new Headers(opciones?.headers)
    headers.set('apikey', servidor.claves.publica)
    const respuesta = await red(`${servidor.url}${ruta}${search}`, { ...opciones, headers })
    const cuerpo = typeof opciones?.body === 'string' ? JSON.parse(opciones.body) : null
    if (!llega({ ruta, cuerpo })) throw new TypeError('Failed to fetch')
    return respuesta
  })
  expect(await clienteBackend.auth.signInWithPassword(cuenta)).toMatchObject({ error: null })
  return {
    ...servidor,
    async cerrar() {
      vi.unstubAllGlobals()
      await servidor.cerrar()
    },
  }
}
