import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { SignJWT } from 'jose'
import { type Ajustes, leerAjustes } from '../ajustes.ts'
import type { Destino } from '../database/conexion.ts'
import { abrirServidor, type Servidor } from '../servidor.ts'
import { prestarBase } from './bases/base.ts'

/** The small project that the server's own tests use. */
export const proyectoDePrueba = join(import.meta.dirname, 'proyecto')

export interface ServidorDePrueba extends Servidor {
  readonly url: string
  readonly carpetaDatos: string
  /** Where the server's database is: another server may share it. */
  readonly destino: Destino
  /** A client of the official library: with the publishable key, or as the holder of a token or key. */
  cliente(token?: string): SupabaseClient
  /** An access token for an account that may exist in name only. */
  token(usuario: string, reclamos?: Record<string, unknown>): Promise<string>
}

/** A running server on a free port with a fresh, migrated database, on demand with its seed. Close it when done. */
export async function abrirServidorDePrueba(
  carpetaSupabase = proyectoDePrueba,
  { demo = false, ajustes = {} }: { readonly demo?: boolean; readonly ajustes?: Partial<Ajustes> } = {},
): Promise<ServidorDePrueba> {
  // Closed in reverse order: at the end, or when a later step fails, as with a broken migration.
  const abiertos = new AsyncDisposableStack()
  try {
    const carpetaDatos = await mkdtemp(join(tmpdir(), 'tavrix-'))
    abiertos.defer(() => rm(carpetaDatos, { recursive: true, force: true }))
    const prestada = await prestarBase(carpetaSupabase, demo ? carpetaDatos : undefined)
    abiertos.defer(prestada.devolver)
    const servidor = await abrirServidor({
      ...leerAjustes({
        PUERTO: '0',
        DATOS: carpetaDatos,
        SUPABASE_DIR: carpetaSupabase,
        DEMO: demo ? 'si' : 'no',
      }),
      ...ajustes,
      baseAjena: prestada.destino,
    })
    abiertos.defer(servidor.cerrar)
    return {
      ...presentar(servidor),
      carpetaDatos,
      destino: prestada.destino,
      cerrar: () => abiertos.disposeAsync(),
    }
  } catch (causa) {
    await abiertos.disposeAsync()
    throw causa
  }
}

function presentar(servidor: Servidor): Omit<ServidorDePrueba, 'carpetaDatos' | 'destino'> {
  const url = `http://127.0.0.1:${servidor.puerto}`
  const firma = new TextEncoder().encode(servidor.claves.firma)
  return {
    ...servidor,
    url,
    cliente: (token) =>
      createClient(url, servidor.claves.publica, {
        auth: { persistSession: false, autoRefreshToken: false },
        ...(token ? { accessToken: async () => token } : {}),
      }),
    token: (usuario, reclamos = {}) =>
      new SignJWT({ role: 'authenticated', ...reclamos })
        .setProtectedHeader({ alg: 'HS256' })
        .setSubject(usuario)
        .setIssuedAt()
        .setExpirationTime('1h')
        .sign(firma),
  }
}
