import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { SignJWT } from 'jose'
import { leerAjustes } from '../ajustes.ts'
import type { Destino } from '../database/conexion.ts'
import { abrirServidor, type Servidor } from '../servidor.ts'
import { prestarBase } from './bases/base.ts'

/** The small project that the server's own tests use. */
export const proyectoDePrueba = join(import.meta.dirname, 'proyecto')

export interface ServidorDePrueba extends Servidor {
  readonly url: string
  readonly carpetaDatos: string
  /** Where its database is: another server may share it. */
  readonly destino: Destino
  /** A client of the official library: with the publishable key, or as the holder of a token or key. */
  cliente(token?: string): SupabaseClient
  /** An access token for an account that may exist in name only. */
  token(usuario: string, reclamos?: Record<string, unknown>): Promise<string>
}

/** A running server on a free port with a fresh, migrated database, on demand with its seed. Close it when done. */
export async function abrirServidorDePrueba(
  carpetaSupabase = proyectoDePrueba,
  { demo = false } = {},
): Promise<ServidorDePrueba> {
  const carpetaDatos = await mkdtemp(join(tmpdir(), 'tavrix-'))
  const prestada = await prestarBase(carpetaSupabase, demo ? carpetaDatos : undefined)
  const servidor = await abrirServidor({
    ...leerAjustes({
      PUERTO: '0',
      DATOS: carpetaDatos,
      SUPABASE_DIR: carpetaSupabase,
      DEMO: demo ? 'si' : 'no',
    }),
    baseAjena: prestada.destino,
  })
  const url = `http://127.0.0.1:${servidor.puerto}`
  const firma = new TextEncoder().encode(servidor.claves.firma)
  return {
    ...servidor,
    url,
    carpetaDatos,
    destino: prestada.destino,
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
    async cerrar() {
      await servidor.cerrar()
      await prestada.devolver()
      await rm(carpetaDatos, { recursive: true, force: true })
    },
  }
}
