import { expect, test } from 'vitest'
import { rutaSeguraMismoOrigen } from '@/core/enlaces/rutaSeguraMismoOrigen.ts'

test.each([
  ['/mi-cuenta?de=pos#abajo', '/mi-cuenta?de=pos'],
  ['https://taqueria.mx/menu', '/menu'],
  ['https://otro.sitio/menu', '/'],
  ['//otro.sitio/menu', '/'],
  ['/\\otro.sitio', '/'],
  ['https://taqueria.mx//otro.sitio', '/'],
  ['/.//otro.sitio', '/'],
  ['javascript:alert(1)', '/'],
  ['https://', '/'],
  ['', '/'],
  [null, '/'],
])('%j leads to %s', (destino, ruta) => {
  expect(rutaSeguraMismoOrigen(destino, 'https://taqueria.mx')).toBe(ruta)
})
