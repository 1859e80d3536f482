/*
 * Checks the rules that decide how an integration's stored row is read and what a save sends. One
 * test compares the provider list with the backend's own table, so that neither can gain or lose a
 * field alone. The others build a row, pass it with a real provider entry to the functions of
 * Integracion.ts, and compare the plain values that come back. Nothing is rendered or sent.
 */
import { expect, test, vi } from 'vitest'
import {
  cambiosPorGuardar,
  estaConfigurada,
  type Integracion,
  loQueFalta,
} from '@/admin/integraciones/Integracion.ts'
import { proveedoresIntegracion } from '@/admin/integraciones/proveedoresIntegracion.ts'

/**
 * Throws on an unknown id, so a misspelled one fails under its own name instead of reaching the
 * functions as undefined.
 */
const proveedor = (id: string) => {
  const hallado = proveedoresIntegracion.find((uno) => uno.id === id)
  if (!hallado) throw new Error(id)
  return hallado
}
/**
 * The spread comes last, so a test names just the columns that matter to it and the rest stay
 * empty.
 */
const fila = (datos: Partial<Integracion>): Integracion => ({
  provider: '',
  enabled: false,
  config: {},
  secret_hint: {},
  updated_at: '',
  ...datos,
})

test('the screen offers exactly what the backend takes', async () => {
  // The backend module is loaded for real, so the comparison is with the table it exports and not
  // with a copy.
  const { PROVEEDORES } = await vi.importActual<{ PROVEEDORES: object }>(
    '../../../supabase/functions/_comun/proveedores.ts',
  )
  // The backend tells just two kinds of field apart: 'bool' becomes 'interruptor', and the other
  // types become 'texto'. The order of providers and fields is free, but keys are compared as a
  // list, so theirs counts.
  const ofrecidos = proveedoresIntegracion.map(({ id, campos, llaves }) => [
    id,
    {
      campos: Object.fromEntries(
        campos.map(({ clave, tipo }) => [clave, tipo === 'bool' ? 'interruptor' : 'texto']),
      ),
      llaves: llaves.map(({ clave }) => clave),
    },
  ])
  expect(Object.fromEntries(ofrecidos)).toEqual(PROVEEDORES)
})

// A switch stored as false does not make an account set up, while one that is on does, even with
// no key. For Stripe either a linked account_id or one stored key is enough.
test.each([
  ['messagebird', undefined, false],
  ['messagebird', fila({ config: { verify_signup: false } }), false],
  ['messagebird', fila({ config: { verify_signup: true } }), true],
  ['stripe', fila({ config: { account_id: 'acct_1' } }), true],
  ['stripe', fila({ secret_hint: { webhook_secret: { set: true } } }), true],
])('%s with %j is set up: %s', (id, guardada, esperado) => {
  expect(estaConfigurada(proveedor(id), guardada)).toBe(esperado)
})

test('an account that is not complete says what it lacks', () => {
  const falta = (id: string, datos: Partial<Integracion>) => loQueFalta(proveedor(id), fila(datos))
  // Holds the key names of both providers under test: Stripe looks at secret_key and LabsMobile at
  // token.
  const conLlave = { secret_hint: { secret_key: { set: true }, token: { set: true } } }
  expect(falta('stripe', conLlave)).toEqual(['Signing secret del webhook (cuenta propia)'])
  expect(falta('stripe', { config: { account_id: 'acct_1' } })).toEqual([])
  expect(falta('labsmobile', conLlave)).toEqual(['Usuario (correo de la cuenta)'])
  expect(falta('labsmobile', { ...conLlave, config: { username: 'a@una.mx' } })).toEqual([])
})

test('what is saved is what changed: an emptied field is removed, an empty secret kept', () => {
  const guardada = fila({ config: { email_from: 'hola@una.mx', from_name: 'Una' } })
  const cambios = (valores: Record<string, string>, llaves: Record<string, string>) =>
    cambiosPorGuardar(proveedor('resend'), guardada, valores, llaves)
  // from_name is unchanged and reply_to was never stored, so neither is sent; the blank api_key
  // leaves the stored one alone.
  expect(cambios({ email_from: '', from_name: 'Una', reply_to: '' }, { api_key: '  ' })).toEqual({
    config: { email_from: null },
  })
  // A field absent from the values, here email_from, counts as untouched and not as emptied.
  expect(cambios({ from_name: 'Una' }, {})).toEqual({})
  expect(cambios({}, { api_key: ' re_1 ' })).toEqual({ secret: { api_key: 're_1' } })
})
