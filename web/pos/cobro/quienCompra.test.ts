/*
 * Puts a table of charges through quienCompra. A row gives what the account knows of its customer,
 * what was typed, the state of the club and the exact fields that the charge must get, where {}
 * means that the charge adds nothing.
 */
import { expect, test } from 'vitest'
import { type ClienteClub, SIN_CLUB } from '@/pos/club/EstadoClubCobro.ts'
import { SIN_CLIENTE } from '@/pos/cobro/ClienteCobro.tsx'
import { quienCompra } from '@/pos/cobro/quienCompra.ts'

const rosa = { customer_id: 'r', telefono: '5500112233', miembro: true } as ClienteClub
const sinCelular = { ...SIN_CLUB, cliente: { ...rosa, telefono: '' } }
const deRosa = { ...SIN_CLUB, cliente: rosa }
const sinNumero = { customerPhone: null, customerId: null }

test.each([
  ['an order that knows its member', { customerPhone: '5500112233', customerId: 'c1' }, '', deRosa, {}],
  [
    'an order that knows only the number of a member',
    { customerPhone: '5500112233', customerId: null },
    '',
    deRosa,
    { clienteId: 'r', clienteTelefono: '5500112233' },
  ],
  [
    'somebody who joins the club',
    { customerPhone: '+52 55 0011 2233', customerId: 'c1' },
    '',
    { ...SIN_CLUB, inscribir: true },
    { clienteId: 'c1', clienteTelefono: '5500112233' },
  ],
  ['a card', sinNumero, 'CL-0000-0001', deRosa, { clienteId: 'r', clienteTelefono: '5500112233' }],
  ['a card of an account without a number', sinNumero, 'CL-0000-0001', sinCelular, { clienteId: 'r' }],
  ['a number', sinNumero, '55 0011 2233', SIN_CLUB, { clienteTelefono: '5500112233', aceptaPromos: false }],
  ['nobody', sinNumero, '', SIN_CLUB, {}],
])('%s', (_, cuenta, dato, club, quien) => {
  // The consent is a definite false, not null, so it would show wherever quienCompra passes it on.
  // Just the typed number expects it: a card leaves it out, and the other rows return earlier.
  expect(quienCompra(cuenta, { ...SIN_CLIENTE, dato, aceptaPromos: false }, club)).toEqual(quien)
})
