/*
 * Tests the pure rules behind the team pages as tables of cases: recognising the system account,
 * wording the last sign-in, checking the form and turning a person into form and backend data.
 * Nothing here calls the backend, and the time is passed in.
 */
import { expect, test } from 'vitest'
import { esUsuarioSistema } from '@/admin/personal/esUsuarioSistema.ts'
import { datosDe, formaDe, revisarUsuario, USUARIO_NUEVO } from '@/admin/personal/FormaUsuario.ts'
import { textoUltimoAcceso } from '@/admin/personal/textoUltimoAcceso.ts'

// A filled address decides alone, after trimming and lowercasing; the name counts only when the
// address is null or empty.
test.each([
  [' Sistema+web@sistema.tavrix.mx', 'Ana', true],
  ['sistema@sistema.tavrix.mx', 'Ana', false],
  ['sistema+web@ejemplo.com', 'Sistema (pedidos en línea)', false],
  [null, ' Sistema (pedidos en línea) ', true],
  ['', 'Sistema', false],
])('the account of online orders is known: %s, %s', (email, full_name, es) => {
  expect(esUsuarioSistema({ email, full_name })).toBe(es)
})

const ahora = Date.parse('2027-03-31T12:00:00Z')

// The rows sit on the edges: one second short of 24 hours is still today, exactly 24 hours is
// yesterday. 30 days pass as active, 31 are inactive.
test.each([
  [null, 'Nunca ha entrado', true],
  ['2027-03-30T12:00:01Z', 'Entró hoy', false],
  // The device's clock is five minutes slow.
  ['2027-03-31T12:05:00Z', 'Entró hoy', false],
  ['2027-03-30T12:00:00Z', 'Entró ayer', false],
  ['2027-03-01T12:00:00Z', 'Entró hace 30 días', false],
  ['2027-02-28T12:00:00Z', 'Entró hace 31 días', true],
])('who signed in at %s: %s', (ultimo, texto, inactivo) => {
  expect(textoUltimoAcceso({ ultimo }, ahora)).toEqual({ texto, inactivo })
})

/**
 * Passes each check, with a password of exactly the 8 characters needed, so each row below fails
 * only for what it changes.
 */
const completa = {
  ...USUARIO_NUEVO,
  full_name: 'Ana',
  email: 'a@b.mx',
  password: '12345678',
  sucursales: ['1'],
}

// The last row lacks both branches and password: creating stops at the password, while editing
// allows an empty one and gets as far as the branches.
test.each([
  ['a name', { full_name: '' }, 'Completa todos los campos', 'Completa todos los campos'],
  ['an address', { email: '' }, 'Completa todos los campos', null],
  ['a password', { password: '' }, 'Completa todos los campos', null],
  ['a long password', { password: '1234567' }, null, 'La contraseña nueva debe tener al menos 8 caracteres'],
  ['branches', { sucursales: [], password: '' }, 'Completa todos los campos', 'Elige al menos una sucursal'],
])('without %s somebody is not sent', (_, falta, alCrear, alEditar) => {
  const forma = { ...completa, ...falta }
  expect(revisarUsuario(forma, { nuevo: true, eligeSucursales: true })).toBe(alCrear)
  expect(revisarUsuario(forma, { nuevo: false, eligeSucursales: true })).toBe(alEditar)
})

test('somebody without a role is edited as a waiter, and only who delivers keeps a phone', () => {
  const forma = formaDe({
    id: '1',
    full_name: 'Ana',
    email: null,
    phone: '5512345678',
    role: null,
    sucursales: [],
    acceso: undefined,
  })
  expect(datosDe(forma)).toEqual({ full_name: 'Ana', email: '', phone: null, role: 'mesero' })
  // The form still holds the phone after `datosDe` sent null for a waiter, so switching the role
  // brings it back.
  expect(datosDe({ ...forma, role: 'repartidor' }).phone).toBe('5512345678')
})
