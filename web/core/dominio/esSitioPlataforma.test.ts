/*
 * Checks which hosts count as the platform's own and which paths belong to the application. The
 * page is passed in as plain values, so no browser window is needed.
 */
import { expect, test } from 'vitest'
import { esRutaDeApp } from '@/core/dominio/esRutaDeApp.ts'
import { esHostPlataforma } from '@/core/dominio/esSitioPlataforma.ts'

const web = { search: '', protocol: 'https:', override: null, defaultTenant: null, domain: 'tavrix.mx' }

test.each([
  ['tavrix.mx', {}, true],
  ['WWW.Tavrix.MX', {}, true],
  ['app.tavrix.mx', {}, true],
  ['www.app.tavrix.mx', {}, false],
  ['demo.tavrix.mx', {}, false],
  ['taqueria-demo.mx', {}, false],
  ['tavrix.mx', { protocol: 'capacitor:' }, false],
  ['', { protocol: 'file:' }, false],
  ['localhost', {}, true],
  ['127.0.0.1', { search: '?tenant=' }, true],
  ['[::1]', { search: '?tenant=demo' }, false],
  ['localhost', { override: 'demo' }, false],
  ['localhost', { defaultTenant: 'demo' }, false],
  ['demo.localhost', {}, false],
])('the host %s with %o is the platform’s own: %s', (hostname, resto, esperado) => {
  expect(esHostPlataforma({ ...web, hostname, ...resto })).toBe(esperado)
})

// "/posx" fails because only a slash or the end may follow "pos".
test('only whole steps of the path lead into the application', () => {
  const deApp = ['/pos', '/pos/caja', '/restablecer/', '/plataforma/empresas']
  const delSitio = ['/', '/posx', '/registro', '/empresa/pos']
  expect([...deApp, ...delSitio].filter(esRutaDeApp)).toEqual(deApp)
})
