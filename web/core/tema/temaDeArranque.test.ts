// @vitest-environment happy-dom
// @vitest-environment-options { "settings": { "handleDisabledFileLoadingAsSuccess": true } }
import { beforeEach, expect, test, vi } from 'vitest'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'

const urbano: TemaSitio = { id: 'urbano', colores: {} }
const minimal: TemaSitio = { id: 'minimal', modo: 'claro', colores: {} }
/**
 * Has to equal what `claveTemaArranque` builds for this host without a tenant.
 */
const CLAVE = `tavrix-tema-sitio:${window.location.host}`
const puesto = () => document.documentElement.dataset.sitioTema

/** As after a reload: the page's look and the module's memory are new. */
async function abrir(ruta: string) {
  // The module remembers the theme it put on, and `aplicarTemaDeArranque` returns at once while it
  // does.
  vi.resetModules()
  document.documentElement.removeAttribute('style')
  delete document.documentElement.dataset.sitioTema
  // Changes the path without loading a page; it must come first, since applying reads the path.
  history.replaceState(null, '', ruta)
  const modulo = await import('@/core/tema/temaDeArranque.ts')
  modulo.aplicarTemaDeArranque()
  return modulo
}

beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  delete window.__TAVRIX_TEMA__
})

test('a site opens in the theme of the last visit, each restaurant in its own', async () => {
  const primera = await abrir('/')
  expect(puesto()).toBeUndefined()
  primera.soltarTemaDeArranque(urbano)
  // The background is kept under a key of its own beside the theme.
  expect(Object.keys(localStorage)).toEqual([CLAVE, `tavrix-fondo-sitio:${window.location.host}`])

  const segunda = await abrir('/menu')
  expect(puesto()).toBe('urbano')
  // Called twice it puts one theme, and letting go takes it away.
  segunda.aplicarTemaDeArranque()
  // Null means that the site has no theme: both stored entries go, along with the theme being
  // worn.
  segunda.soltarTemaDeArranque(null)
  expect(puesto()).toBeUndefined()
  expect(localStorage).toHaveLength(0)

  segunda.soltarTemaDeArranque(urbano)
  // The tenant becomes part of the key, so the theme just stored for the bare host is not found.
  await abrir('/?tenant=otro')
  expect(puesto()).toBeUndefined()
  expect(segunda.claveTemaArranque('localhost:4000', 'otro')).toBe('tavrix-tema-sitio:localhost:4000:otro')
})

// `/p/abc` and `/pedido/7` guard the pattern's end: an excluded word must be followed by a slash
// or by nothing.
test.each([
  ['/pos', false],
  ['/pos/caja', false],
  ['/restablecer', false],
  ['/registro', false],
  ['/p/abc', true],
  ['/pedido/7', true],
  ['/menu', true],
])('%s wears the theme: %s', async (ruta, vestida) => {
  window.__TAVRIX_TEMA__ = urbano
  await abrir(ruta)
  expect(puesto()).toBe(vestida ? 'urbano' : undefined)
})

test('a theme that the hosting page hands over comes first, if it is one', async () => {
  localStorage.setItem(CLAVE, JSON.stringify(minimal))
  window.__TAVRIX_TEMA__ = urbano
  await abrir('/')
  expect(puesto()).toBe('urbano')

  // Lacks `colores`, so it is no theme and the stored one is used.
  window.__TAVRIX_TEMA__ = { id: 'urbano' }
  await abrir('/')
  expect(puesto()).toBe('minimal')

  // Text cut off in the middle must count as nothing stored, not stop the page.
  localStorage.setItem(CLAVE, '{"id":')
  await abrir('/')
  expect(puesto()).toBeUndefined()
})
