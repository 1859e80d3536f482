/*
 * Gives a test file its own server and the means to create accounts, sign in and follow mailed
 * links. Importing it registers the hooks that open and close the server, so the helpers that use
 * it work only from beforeAll on. Some go through that server; others build a second auth
 * application in the same process, over the same database and keys but with other settings.
 */
import { createClient, type SupabaseClient } from '@supabase/supabase-js'
import { Hono } from 'hono'
import { afterAll, beforeAll, expect } from 'vitest'
import { type Ajustes, leerAjustes } from '../../ajustes.ts'
import { Verificador } from '../../identidad.ts'
import { enlaceRecibido } from '../../pruebas/enlaceRecibido.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../pruebas/servidor.ts'
import { SinLeer } from '../../sinLeer.ts'
import { crearAuth } from '../auth.ts'
import { cifrarContrasena } from '../contrasenas.ts'
import { crearCuenta } from '../cuentas.ts'

/** A server for each file that takes something from here, and what its accounts do. */
export let servidor: ServidorDePrueba
beforeAll(async () => {
  servidor = await abrirServidorDePrueba()
})
afterAll(() => servidor.cerrar())

export const clave = 'una-clave-larga'
/**
 * Hashed once on import; every new account awaits this same promise instead of paying for the slow
 * hash again.
 */
const cifrada = cifrarContrasena(clave)
let cuenta = 0
export const correoNuevo = () => `persona${++cuenta}@prueba.test`

export async function alta(email = correoNuevo()): Promise<{ email: string; id: string }> {
  // Stored as confirmed, since the password check refuses an unconfirmed address even with the
  // right password.
  const { id } = await crearCuenta(servidor.base, { email, cifrada: await cifrada, confirmada: true })
  return { email, id }
}

export async function entrar(email: string): Promise<SupabaseClient> {
  const cliente = servidor.cliente()
  const { error } = await cliente.auth.signInWithPassword({ email, password: clave })
  expect(error).toBeNull()
  return cliente
}

/** The same accounts behind other settings. */
export function aplicacionCon(entorno: Record<string, string>): Hono {
  // A test's own settings come last and win, even over DATOS.
  const ajustes: Ajustes = leerAjustes({ DATOS: servidor.carpetaDatos, ...entorno })
  const auth = crearAuth({
    ...servidor,
    ajustes,
    verificador: new Verificador(servidor.claves),
    sinLeer: new SinLeer(),
  })
  return new Hono().route('/auth/v1', auth)
}

/** The same, as a caller from another network address or page. */
export function clienteCon(
  entorno: Record<string, string>,
  cabeceras: Record<string, string> = {},
  anfitrion = 'http://localhost',
): SupabaseClient {
  const app = aplicacionCon(entorno)
  // Requests go straight to the application, without a socket. That is why an x-forwarded-for
  // among the headers counts as the caller's address.
  return createClient(anfitrion, servidor.claves.publica, {
    auth: { persistSession: false, autoRefreshToken: false },
    global: { headers: cabeceras, fetch: async (url, opciones) => app.request(new Request(url, opciones)) },
  })
}

export const enlaceDelCorreo = async (para: string) =>
  new URL(await enlaceRecibido(servidor.carpetaDatos, para))

/** Follows a link as a browser would, and reads where it leads and what it opens there. */
export async function abrir(enlace: URL): Promise<{ destino: URL; marcas: Record<string, string> }> {
  // Only path and query are taken, so the link reaches the test server whatever host it names. The
  // redirect is not followed, or its location could not be read.
  const respuesta = await fetch(`${servidor.url}${enlace.pathname}${enlace.search}`, { redirect: 'manual' })
  const destino = new URL(respuesta.headers.get('location') ?? '')
  // The marks lie in the fragment: #type=signup&token_hash=abc becomes type 'signup' and
  // token_hash 'abc'.
  const marcas = Object.fromEntries(new URLSearchParams(destino.hash.slice(1)))
  if (!marcas.token_hash) return { destino, marcas }
  const abierto = await fetch(`${servidor.url}/auth/v1/verify`, {
    method: 'POST',
    headers: { origin: destino.origin },
    body: JSON.stringify(marcas),
  })
  // The status is not checked: a refusal comes back among the marks, for the test to judge.
  return { destino, marcas: { type: marcas.type ?? '', ...Object(await abierto.json()) } }
}
