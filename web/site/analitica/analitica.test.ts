// @vitest-environment happy-dom
// @vitest-environment-options { "settings": { "handleDisabledFileLoadingAsSuccess": true } }
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { cargarPixelMeta, cookiesPixelMeta } from '@/site/analitica/pixelMeta.ts'
import { rastrearEvento } from '@/site/analitica/rastrearEvento.ts'

/**
 * Shaped like a UUID but with one capital letter; the test of the events expects it back
 * unchanged.
 */
const PEDIDO = '7D3f1a52-0000-4000-8000-0123456789ab'
const MINUTO = 60_000

/**
 * The rows that the replaced insert catches, in the order sent; each test starts with a new list.
 */
let filas: Record<string, unknown>[]

function visitar(direccion: string, referencia = '') {
  history.replaceState(null, '', direccion)
  vi.spyOn(document, 'referrer', 'get').mockReturnValue(referencia)
}

const conPixel = (pixel_id: string) =>
  fijarEmpresaActual({
    id: 'e1',
    branding: {},
    public_integrations: { meta_pixel: { pixel_id } },
  } as unknown as Empresa)

// The default pixel id has five digits, one too few, so no test starts the pixel without setting
// another id.
beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  vi.spyOn(navigator, 'webdriver', 'get').mockReturnValue(false)
  filas = []
  vi.spyOn(clienteBackend, 'from').mockReturnValue({
    insert: (fila: Record<string, unknown>) => {
      filas.push(fila)
      return Promise.resolve()
    },
  } as never)
  conPixel('12345')
})

afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
  fijarEmpresaActual(null)
  delete window.fbq
})

// The events fall at minutes 0, 29, 58 and 89. The half hour counts from the last event, so minute
// 58 still belongs to the first visit, and the new utm_source is ignored; the gap of 31 opens a
// second one. A referrer from the site itself counts as none, a foreign one is cut to its host.
test('a visit keeps what brought it until half an hour passes without an event', () => {
  visitar('/?utm_source=radio&utm_campaign=verano', `${window.location.origin}/menu`)
  rastrearEvento('PageView')
  visitar('/menu?utm_source=otra')
  vi.advanceTimersByTime(29 * MINUTO)
  rastrearEvento('PageView')
  vi.advanceTimersByTime(29 * MINUTO)
  rastrearEvento('PageView')
  visitar('/?fbclid=x', 'https://red.test/nota?id=1')
  vi.advanceTimersByTime(31 * MINUTO)
  rastrearEvento('PageView')

  expect(filas.map(({ utm_source, utm_campaign, referrer }) => [utm_source, utm_campaign, referrer])).toEqual(
    [
      ['radio', 'verano', null],
      ['radio', 'verano', null],
      ['radio', 'verano', null],
      ['facebook_ads', null, 'red.test'],
    ],
  )
  expect(new Set(filas.map((fila) => fila.session_id)).size).toBe(2)
  expect(new Set(filas.map((fila) => fila.visitor_id)).size).toBe(1)
})

// Lead has no name among the own figures, so only the pixel gets it. The purchase drops its
// content_ids, and the cart event looks only at the first, "taco", although the second has the
// form of an id.
test('events carry only what belongs to them, and robots leave none', () => {
  const pixel = vi.fn()
  window.fbq = pixel as never
  rastrearEvento('Purchase', { value: 250, content_ids: ['x'] }, PEDIDO)
  rastrearEvento('AddToCart', { value: Number.NaN, content_ids: ['taco', PEDIDO] })
  rastrearEvento('Lead')
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (compatible; GoogleBot/2.1)')
  rastrearEvento('PageView')

  expect(filas.map(({ event, value, product_id, order_id }) => [event, value, product_id, order_id])).toEqual(
    [
      ['purchase', 250, null, PEDIDO],
      ['add_to_cart', null, null, null],
    ],
  )
  expect(pixel.mock.calls.map(([, evento]) => evento)).toEqual(['Purchase', 'AddToCart', 'Lead', 'PageView'])
  expect(pixel.mock.calls[0]?.[3]).toEqual({ eventID: PEDIDO })
})

// Too short, too long and with a letter: all three return before the module notes the pixel as
// loaded. That note outlasts the test, so no other test in this file could start the pixel
// afterwards.
test('only a whole pixel id starts the pixel, once', () => {
  for (const id of ['12345', '1'.repeat(21), '12345a7']) {
    conPixel(id)
    cargarPixelMeta()
    expect(window.fbq, id).toBeUndefined()
  }
  conPixel(' 1234567 ')
  cargarPixelMeta()
  cargarPixelMeta()
  expect(window.fbq?.queue).toEqual([
    ['init', '1234567'],
    ['track', 'PageView'],
  ])
})

// Encoded characters are decoded, "%2E" to a dot, while a bare plus stays a plus.
test('an order takes along by what the pixel knows the visitor', () => {
  expect(cookiesPixelMeta()).toEqual({ fbp: null, fbc: null })
  vi.spyOn(document, 'cookie', 'get').mockReturnValue('otra=1; _fbp=fb.1.2%2E3; _fbc=fb.1.a+b')
  expect(cookiesPixelMeta()).toEqual({ fbp: 'fb.1.2.3', fbc: 'fb.1.a+b' })
})
