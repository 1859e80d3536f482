// @vitest-environment happy-dom
import type { DetachedWindowAPI } from 'happy-dom'
import { afterEach, expect, test, vi } from 'vitest'
import { claveDeHost } from '@/core/direccion/claveDeHost.ts'
import { seguirEnlace } from '@/core/direccion/escucharEnlacesNativos.ts'
import { normalizarTenant } from '@/core/direccion/normalizarTenant.ts'
import { esHostLocal, tenantDePrueba } from '@/core/direccion/tenantDePrueba.ts'
import { tenantDeUrl } from '@/core/direccion/tenantDeUrl.ts'
import { leerTenantNativo } from '@/core/direccion/tenantNativo.ts'

const ir = (direccion: string) =>
  (window as unknown as { happyDOM: DetachedWindowAPI }).happyDOM.setURL(direccion)

afterEach(() => {
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
  // tenantDePrueba falls back to the name kept in sessionStorage, so a name left there by one test
  // would answer for the next.
  sessionStorage.clear()
  localStorage.clear()
})

// The first address is lowercased, loses its scheme and everything from the port on, and leaves
// "demo.tavrix.mx", of which "demo" remains. "caja.demo.tavrix.mx" leaves "caja.demo", and a name
// with a dot in it is refused.
test.each([
  ['HTTPS://Demo.Tavrix.mx:443/menu?x=1', 'demo'],
  [' www.taqueria.mx. ', 'taqueria.mx'],
  ['mirestaurante', 'mirestaurante'],
  ['https://www.tavrix.mx/precios', null],
  ['caja.demo.tavrix.mx', null],
  ['mi_restaurante.mx', null],
  ['', null],
])('the address %j names the restaurant %j', (direccion, tenant) => {
  expect(normalizarTenant(direccion)).toBe(tenant)
})

test.each([
  ['https://demo.tavrix.mx/producto/7?tenant=otro&cupon=a', { tenant: 'otro', path: '/producto/7?cupon=a' }],
  ['https://taqueria.mx', { tenant: 'taqueria.mx', path: '/' }],
  ['tavrix://menu/tacos/?tenant=demo', { tenant: 'demo', path: '/menu/tacos' }],
  ['tavrix://menu', { tenant: null, path: '/menu' }],
  ['menu', { tenant: null, path: '/' }],
])('the link %j leads to %j', (enlace, destino) => {
  expect(tenantDeUrl(enlace)).toEqual(destino)
})

test('a link opens its page once, and never a foreign site', () => {
  ir('http://localhost/menu?mesa=4')
  // With replace mocked the page stays at /menu?mesa=4, which is what the second call compares its
  // target with. The first call moves on although the path is the same, because the restaurant is
  // new.
  const replace = vi.spyOn(window.location, 'replace').mockImplementation(() => {})
  seguirEnlace('https://demo.tavrix.mx/menu?mesa=4')
  expect(leerTenantNativo()).toBe('demo')
  expect(replace).toHaveBeenCalledWith('/menu?mesa=4')
  seguirEnlace('https://demo.tavrix.mx/menu?mesa=4')
  expect(replace).toHaveBeenCalledTimes(1)
  seguirEnlace('https://demo.tavrix.mx//ajeno.example/robo')
  expect(replace).toHaveBeenLastCalledWith('/')
})

test('only on a local host does the address name a restaurant to try', () => {
  // Outside development mode the host alone decides whether the parameter counts.
  vi.stubEnv('DEV', false)
  ir('http://localhost:4000/?tenant=Demo')
  expect(claveDeHost()).toBe('demo')
  // This address has no parameter, so "demo" can only come from what the call before kept for the
  // tab.
  ir('http://localhost:4000/menu')
  expect(tenantDePrueba()).toBe('demo')
  ir('https://otro.tavrix.mx/?tenant=demo')
  expect(claveDeHost()).toBe('otro.tavrix.mx')
  // Asking on a real host also wipes the kept name, so the last address below starts without one.
  expect(sessionStorage).toHaveLength(0)
  ir('http://demo.localhost:4000/')
  expect(claveDeHost()).toBe('demo.localhost:4000')
})

// The private ranges are tested at their edges: the second number after 172 may run from 16 to 31,
// and after 192 it must be 168.
test.each([
  ['192.168.1.20:4000', true],
  ['172.31.0.1', true],
  ['172.32.0.1', false],
  ['11.0.0.1', false],
  ['', false],
])('whether %j can only be a near machine: %j', (host, esLocal) => {
  expect(esHostLocal(host)).toBe(esLocal)
})

test("the cash-register app names the restaurant where the page's own address names none", () => {
  vi.stubGlobal('tavrixCaja', { host: null, slug: null, origen: 'https://Demo.tavrix.mx' })
  // A file: address has no host, so the origin that the app states is used, in lower case.
  ir('file:///copia/index.html')
  expect(claveDeHost()).toBe('demo.tavrix.mx')
  ir('https://otro.tavrix.mx/pos')
  expect(claveDeHost()).toBe('otro.tavrix.mx')
})
