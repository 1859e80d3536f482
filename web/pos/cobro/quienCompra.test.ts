import { expect, test } from 'vitest'
import { type ClienteClub, SIN_CLUB } from '@/pos/club/EstadoClubCobro.ts'
import { SIN_CLIENTE } from '@/pos/cobro/ClienteCobro.tsx'
import { quienCompra } from '@/pos/cobro/quienCompra.ts'

const rosa = { telefono: '5500112233', miembro: true } as ClienteClub
const deRosa = { ...SIN_CLUB, cliente: rosa }
const sinNumero = { customerPhone: null, customerId: null }

test.each([
  ['an order that knows its member', { customerPhone: '5500112233', customerId: 'c1' }, '', deRosa, {}],
  [
    'an order that knows only the number of a member',
    { customerPhone: '5500112233', customerId: null },
    '',
    deRosa,
    { clienteTelefono: '5500112233' },
  ],
  [
    'somebody who joins the club',
    { customerPhone: '+52 55 0011 2233', customerId: 'c1' },
    '',
    { ...SIN_CLUB, inscribir: true },
    { clienteTelefono: '5500112233' },
  ],
  ['a card', sinNumero, 'CL-0000-0001', deRosa, { clienteTelefono: '5500112233' }],
  ['a number', sinNumero, '55 0011 2233', SIN_CLUB, { clienteTelefono: '5500112233', aceptaPromos: false }],
  ['nobody', sinNumero, '', SIN_CLUB, {}],
])('%s', (_, cuenta, dato, club, quien) => {
  expect(quienCompra(cuenta, { ...SIN_CLIENTE, dato, aceptaPromos: false }, club)).toEqual(quien)
})
