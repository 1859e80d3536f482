import { expect, test } from 'vitest'
import { enlaceSeguro } from '@/core/enlaces/enlaceSeguro.ts'
import { validarRedSocial } from '@/core/enlaces/validarRedSocial.ts'

test.each([
  ['https://mi.sitio/menu?a=1', 'https://mi.sitio/menu?a=1'],
  [' https://mi.si\nto ', 'https://mi.sito/'],
  ['mi.sitio', null],
  ['javascript:alert(1)', null],
  ['java\tscript:alert(1)', null],
  ['data:text/html,hola', null],
  ['https://mi.si\u200bto', null],
  ['/menu', null],
  [42, null],
])('an address of the restaurant: %j → %j', (valor, enlace) => {
  expect(enlaceSeguro(valor)).toBe(enlace)
})

test.each([
  ['/menu', '/menu'],
  ['//otro.sitio', null],
  ['/\\otro.sitio', null],
  ['/menu\\..', null],
  ['https://mi.sitio/', 'https://mi.sitio/'],
])('a link that may stay on the site: %j → %j', (valor, enlace) => {
  expect(enlaceSeguro(valor, { relativas: true })).toBe(enlace)
})

test.each([
  ['instagram', '@mi.restaurante', 'https://instagram.com/mi.restaurante'],
  ['tiktok', 'mi_restaurante', 'https://www.tiktok.com/@mi_restaurante'],
  ['facebook', 'www.fb.com/restaurante', 'https://www.fb.com/restaurante'],
  ['instagram', 'http://Instagram.com./yo', 'https://instagram.com./yo'],
  ['instagram', 'https://instagram.com.otro.sitio/yo', null],
  ['instagram', 'https://noinstagram.com/yo', null],
  ['instagram', 'https://yo:clave@instagram.com/yo', null],
  ['instagram', 'javascript:alert(1)//instagram.com', null],
] as const)('a profile on %s: %j → %j', (red, valor, enlace) => {
  expect(enlaceSeguro(valor, { red })).toBe(enlace)
})

test('a profile field may stay empty and says what it accepts', () => {
  expect(validarRedSocial('instagram', '  ')).toEqual({ ok: true, valor: null })
  expect(validarRedSocial('facebook', 'https://otro.sitio/yo')).toEqual({
    ok: false,
    valor: null,
    error:
      'Facebook: escribe tu usuario (por ejemplo @turestaurante) o una dirección https://facebook.com/… (solo se aceptan enlaces de facebook.com o fb.com)',
  })
})
