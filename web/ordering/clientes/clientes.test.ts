/*
 * Checks two helpers without a backend: the list of phone numbers for promotions and the choice of
 * page numbers for the pager.
 */
import { expect, test } from 'vitest'
import { telefonosParaPromos } from '@/ordering/clientes/telefonosParaPromos.ts'
import { paginasVisibles } from '@/ordering/clientes/vistaDelLibro.ts'

test('numbers are copied once each, whole, and not of those who refused', () => {
  const contacto = (phone: string) => ({ id: phone, phone, email: null })
  // The first two are one number written in two ways, the third loses its leading 52, the fourth
  // is too short, and the fifth is refused below in another spelling.
  const telefonos = ['55 1234-5678', '(55) 12345678', '525512345679', '12345678', '5500000000', '5500000001']
  // Under another record, too, which the list in view may not have.
  const negados = [contacto('55 0000 0000')]
  expect(telefonosParaPromos({ clientes: telefonos.map(contacto), negados })).toEqual([
    '5512345678',
    '5512345679',
    '5500000001',
  ])
})

// Null marks a gap: page 4 of 7 keeps both ends and its neighbours 3 and 5.
test.each([
  [3, 3, [1, 2, 3]],
  [4, 7, [1, null, 3, 4, 5, null, 7]],
  [1, 7, [1, 2, null, 7]],
  [3, 7, [1, 2, 3, 4, null, 7]],
])('page %s of %s offers %j', (pagina, cuantas, visibles) => {
  expect(paginasVisibles(pagina, cuantas)).toEqual(visibles)
})
