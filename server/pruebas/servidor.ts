import { createHash } from 'node:crypto'
import { cp, mkdir, mkdtemp, readdir, readFile, rename, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { SignJWT } from 'jose'
import { leerAjustes } from '../ajustes.ts'
import { BaseDatos } from '../database/base.ts'
import { migrar } from '../database/migraciones.ts'
import { abrirServidor, type Servidor } from '../servidor.ts'

const raiz = resolve(import.meta.dirname, '../..')
const carpetaPlantillas = join(raiz, 'node_modules/.cache/tavrix-bases')

/** The small project that the server's own tests use. */
export const proyectoDePrueba = join(import.meta.dirname, 'proyecto')

export interface ServidorDePrueba extends Servidor {
  readonly url: string
  readonly carpetaDatos: string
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
  await cp(await plantilla(carpetaSupabase), join(carpetaDatos, 'base'), { recursive: true })
  const servidor = await abrirServidor({
    ...leerAjustes({
      PUERTO: '0',
      DATOS: carpetaDatos,
      SUPABASE_DIR: carpetaSupabase,
      DEMO: demo ? 'si' : 'no',
    }),
  })
  const url = `http://127.0.0.1:${servidor.puerto}`
  const firma = new TextEncoder().encode(servidor.claves.firma)
  return {
    ...servidor,
    url,
    carpetaDatos,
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
      await rm(carpetaDatos, { recursive: true, force: true })
    },
  }
}

/** Making and migrating a database takes seconds, copying one takes none: each set of migrations is applied once. */
async function plantilla(carpetaSupabase: string): Promise<string> {
  const huella = createHash('sha256')
  for (const carpeta of [join(raiz, 'server/database/plataforma'), join(carpetaSupabase, 'migrations')]) {
    for (const archivo of (await readdir(carpeta)).sort()) {
      huella.update(archivo).update(await readFile(join(carpeta, archivo)))
    }
  }
  const destino = join(carpetaPlantillas, huella.digest('hex').slice(0, 16))
  if (
    await readdir(destino).then(
      () => true,
      () => false,
    )
  )
    return destino

  await mkdir(carpetaPlantillas, { recursive: true })
  const taller = await mkdtemp(join(carpetaPlantillas, 'taller-'))
  const base = await BaseDatos.abrir(join(taller, 'base'))
  await migrar(base, carpetaSupabase)
  await base.cerrar()
  // Another test file may have finished the same template meanwhile; either one serves.
  await rename(join(taller, 'base'), destino).catch(() => {})
  await rm(taller, { recursive: true, force: true })
  return destino
}
