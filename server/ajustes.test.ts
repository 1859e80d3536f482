import { globSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { ErrorDeAjuste, leerAjustes } from './ajustes.ts'
import { entornoDe } from './functions/proyecto.ts'
import { direccionesDeServicios, opcionesDeAjuste } from './opcionesDeAjuste.ts'
import type { Plataforma } from './plataforma.ts'

test.each([
  [{}, true],
  [{ SITIO: 'http://localhost:4000' }, true],
  [{ ANFITRION: '0.0.0.0' }, false],
  // Behind a proxy the server listens to its own machine alone, and serves everybody.
  [{ SITIO: 'https://comidas.mx' }, false],
  [{ SITIO: 'https://localhost.comidas.mx' }, false],
  // Installations from before have these, and start.
  [{ SITIO: 'https://comidas.mx', DEMO: 'si' }, false],
  [{ DEMO: 'false' }, false],
])('with %o the demo restaurants are loaded: %s', (entorno, carga) => {
  expect(leerAjustes(entorno).cargarDemo).toBe(carga)
})

test.each([
  [{ CORREO_CONFIRMAR: 'quizás' }, /CORREO_CONFIRMAR must be si or no/],
  [{ DOMINIOS_DNS: '1.1.1.1' }, /DOMINIOS_DNS must be an address/],
  // What .env leaves of a password with a "#".
  [{ CORREO_SERVIDOR: 'smtp://yo:Ab' }, /CORREO_SERVIDOR cannot be read.+quotes/],
])('%o is refused before anything has started', (entorno, motivo) => {
  expect(() => leerAjustes(entorno)).toThrow(ErrorDeAjuste)
  expect(() => leerAjustes(entorno)).toThrow(motivo)
})

test.each([
  ['smtp://yo:a/b?c#d%e@correo.test:587', 'a/b?c#d%e'],
  ['smtps://yo%40casa.test:se%3Acreto@correo.test', 'se:creto'],
])('the mail server %s is read with its password', (CORREO_SERVIDOR, clave) => {
  const { hostname, password = '' } = leerAjustes({ CORREO_SERVIDOR }).correo.servidor ?? {}
  expect([hostname, decodeURIComponent(password)]).toEqual(['correo.test', clave])
})

test('where restaurants work, no message passes for sent that lies on this machine', () => {
  const buzones = (entorno: Record<string, string>) => {
    const plataforma = { ajustes: leerAjustes(entorno), claves: { firma: 'x' } } as Plataforma
    return Object.keys(entornoDe(plataforma, 4000)).filter((nombre) => nombre.startsWith('BUZON'))
  }
  expect(buzones({})).toHaveLength(3)
  expect(buzones({ SITIO: 'https://comidas.mx', CORREO_SERVIDOR: 'smtp://correo.test' })).toEqual([])
})

test('whoever asks for the settings is told of all that the functions and the client read', () => {
  const dichas = Object.values(opcionesDeAjuste).flatMap((lista) => lista.map(({ nombre }) => nombre))
  // Set by the server itself, or made for tests and packaged apps.
  const propias = new Set<string>([...dichas, ...direccionesDeServicios])
  const internas =
    /^(SUPABASE|BUZON|TARJETAS|COBROS|DNS_DE_PRUEBA|VITE_(SUPABASE|FUENTES|ANIO|DOMINIO|INSTALADOR|TENANT|RETRATOS)|DEV|JORNADAS|SEMILLA)/
  const leidas = globSync('{supabase/functions,web}/**/!(*.test).{ts,tsx}').flatMap((archivo) =>
    [...readFileSync(archivo, 'utf8').matchAll(/\benv(?:\.get\('|\.)((?!get\b)[A-Z_]+)\b/g)].map(
      ([, nombre = '']) => nombre,
    ),
  )
  expect(leidas).toContain('STRIPE_LLAVE')
  expect([...new Set(leidas)].filter((nombre) => !propias.has(nombre) && !internas.test(nombre))).toEqual([])
})
