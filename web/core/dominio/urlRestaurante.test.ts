/*
 * Checks the address a restaurant gets, depending on the page from which it is asked.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'

afterEach(() => vi.unstubAllGlobals())

test.each([
  ['https://demo.tavrix.mx/pos', 'https://demo.tavrix.mx'],
  ['http://localhost:4000/pos', 'http://demo.localhost:4000'],
  ['http://otro.localhost/pos', 'http://demo.localhost'],
  // The phone app's pages come out of the app itself.
  ['https://localhost/pos', 'https://demo.tavrix.mx'],
])('seen from %s a restaurant answers at %s', (pagina, direccion) => {
  // A URL has the same protocol, hostname and port fields as the location that the function reads.
  vi.stubGlobal('location', new URL(pagina))
  expect(urlRestaurante('demo')).toBe(direccion)
})
