/*
 * Covers the way from what a person types to a saved restaurant. The table checks how text becomes
 * an origin or null; the tests after it run `guardarRestaurante` against an invented internet,
 * where redirects, name lookups and saving are plain functions. Nothing here touches the real
 * network or disk.
 */
import { expect, test, vi } from 'vitest'
import type { Pedir } from '../cascaron/Cascaron.ts'
import { guardarRestaurante } from './guardarRestaurante.ts'
import { normalizeAddress } from './normalizeAddress.ts'

// A single word becomes a name under the platform's domain and loses port and path, while a full
// name keeps an unusual port: `asador:8080` drops 8080, `elasador.com:8443` keeps 8443. In these
// rows plain `http` survives for `localhost` alone.
test.each([
  ['  Asador ', 'https://asador.tavrix.test'],
  ['asador:8080', 'https://asador.tavrix.test'],
  ['asador/pos?x=1', 'https://asador.tavrix.test'],
  ['asador.tavrix.test/pos', 'https://asador.tavrix.test'],
  ['http://ElAsador.com', 'https://elasador.com'],
  ['cosa+1://elasador.com:8443/pos#x', 'https://elasador.com:8443'],
  // Pages are recognised by their origin as browsers write it.
  ['elasador.com:443', 'https://elasador.com'],
  ['http://localhost:4000/pos', 'http://localhost:4000'],
  ['http://localhost:80', 'http://localhost'],
  ['localhost', 'https://localhost'],
  ['10.0.0.5', 'https://10.0.0.5'],
  ['', null],
  [undefined, null],
  ['   ', null],
  ['el asador', null],
  ['el_asador', null],
  ['jalapeño.com', null],
  ['ana@elasador.com', null],
  ['elasador.com:99999', null],
])('%s means %s', (escrito, origen) => {
  expect(normalizeAddress(escrito, 'tavrix.test')).toBe(origen)
})

/** What the internet answers: a status, or where it leads. */
function internet(
  lugares: Readonly<Record<string, number | string>>,
  direcciones: Record<string, string[]> = {},
) {
  // Addresses must match a key to the letter. An unlisted one throws, as a failed name lookup
  // would, and a text value becomes a 302 that is not followed here.
  const pedir: Pedir = async ({ url }) => {
    const lugar = lugares[url]
    if (lugar === undefined) throw new Error('ENOTFOUND')
    return typeof lugar === 'number'
      ? new Response(null, { status: lugar })
      : new Response(null, { status: 302, headers: { location: lugar } })
  }
  const guardar = vi.fn()
  // By default nobody has confirmed and the app is packaged, the strictest combination.
  const intentar = (escrito: string, { confirmado = false, empaquetada = true } = {}) =>
    guardarRestaurante(escrito, confirmado, {
      dominio: 'tavrix.test',
      empaquetada,
      pedir,
      // An unknown host has no addresses instead of failing.
      ipsDe: async (host) => direcciones[host] ?? [],
      guardar,
    })
  return { intentar, guardar }
}

test('a restaurant of the platform is saved once it answers', async () => {
  const { intentar, guardar } = internet({ 'https://asador.tavrix.test/healthz': 200 })
  expect(await intentar(' Asador ')).toEqual({ ok: true, origin: 'https://asador.tavrix.test' })
  // Comparing all calls also proves that there was just one. The address is saved trimmed but with
  // its capital letter.
  expect(guardar.mock.calls).toEqual([[{ address: 'Asador', origin: 'https://asador.tavrix.test' }]])
  expect(await intentar('asadero')).toEqual({
    ok: false,
    error: 'No pudimos abrir https://asadero.tavrix.test. Revisa la dirección o tu conexión.',
  })
  // Still the one call from before: the failed attempt saved nothing.
  expect(guardar).toHaveBeenCalledTimes(1)
})

test('an own domain leads to the platform, moves to where it lives, and is confirmed by a person', async () => {
  const { intentar, guardar } = internet(
    {
      'https://elasador.com/healthz': 'https://www.elasador.com/healthz',
      'https://www.elasador.com/healthz': 200,
      'https://elasador.com/pos': '//www.elasador.com/pos',
      'https://www.elasador.com/pos': 200,
      'https://ajeno.com/healthz': 200,
      'https://ajeno.com/pos': 'https://www.malo.test/pos',
      'https://www.malo.test/pos': 200,
    },
    {
      'www.elasador.com': ['203.0.113.9', '2001:db8::1'],
      'ajeno.com': ['198.51.100.1'],
      'edge.tavrix.test': ['2001:db8::1'],
    },
  )
  // The origin expected is the one after the redirect, not the one typed.
  const origin = 'https://www.elasador.com'
  const aviso = 'Este dominio no es de Tavrix. Solo continúa si es el dominio propio de tu restaurante.'
  expect(await intentar('elasador.com')).toEqual({ ok: false, confirmar: true, aviso, origin })
  expect(guardar).not.toHaveBeenCalled()
  expect(await intentar('elasador.com', { confirmado: true })).toEqual({ ok: true, origin })
  expect(guardar).toHaveBeenCalledWith({ address: 'elasador.com', origin })
  // Confirmation does not help a domain that points elsewhere.
  expect(await intentar('ajeno.com', { confirmado: true })).toEqual({
    ok: false,
    error:
      'ajeno.com no es un restaurante de Tavrix (no apunta a los servidores de Tavrix). Revisa la dirección.',
  })
})

test('this very machine is for trying things out, not for a restaurant', async () => {
  const { intentar } = internet({ 'http://localhost:4000/healthz': 200 })
  // Refused although its health check would answer 200, because the app counts as packaged.
  expect(await intentar('http://localhost:4000')).toEqual({
    ok: false,
    error: 'localhost solo se usa en pruebas.',
  })
  expect(await intentar('http://localhost:4000', { empaquetada: false })).toMatchObject({ ok: true })
})
