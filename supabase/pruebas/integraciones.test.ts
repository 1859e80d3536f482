import { randomBytes } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { guardarLlaves, leerIntegracion } from '../functions/_comun/integraciones.ts'
import { pedirAServicio } from '../functions/_comun/pedirAServicio.ts'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

const backend = vi.hoisted(() => ({ comoServicio: (): unknown => null }))
vi.mock('../functions/_comun/backend.ts', () => ({ comoServicio: () => backend.comoServicio() }))

const vecina = '00000000-0000-4000-8000-000000000002'
const llave = randomBytes(32).toString('base64')
let local: Taqueria
beforeAll(async () => {
  vi.stubGlobal('Deno', { env: { get: (nombre: string) => process.env[nombre] } })
  local = await abrirTaqueria()
  const { servidor } = local
  backend.comoServicio = () => servidor.cliente(servidor.claves.servicio)
})
beforeEach(() => {
  vi.stubEnv('LLAVE_INTEGRACIONES', llave)
})
afterAll(async () => {
  await local.cerrar()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

const { empresa } = casa
const consultar = <Fila>(texto: string, ...valores: unknown[]) =>
  local.servidor.base.consultar<Fila>(texto, valores)

test('a restaurant’s keys are read as they were written, and people see no more than their end', async () => {
  expect(await leerIntegracion(empresa, 'stripe')).toBeNull()
  // Two people save at the same moment.
  await Promise.all([
    guardarLlaves(empresa, 'stripe', { secret_key: 'sk_ñandú_123456' }),
    guardarLlaves(empresa, 'stripe', { webhook_secret: 'corta' }),
  ])
  expect(await leerIntegracion(empresa, 'stripe')).toEqual({
    encendida: false,
    config: {},
    llaves: { secret_key: 'sk_ñandú_123456', webhook_secret: 'corta' },
  })
  expect(await guardarLlaves(empresa, 'stripe', { secret_key: 'sk_otra_654321' })).toMatchObject({
    provider: 'stripe',
    secret_hint: { secret_key: { set: true, last4: '4321' }, webhook_secret: { set: true } },
  })
  expect(await guardarLlaves(empresa, 'stripe', { webhook_secret: null })).toMatchObject({
    secret_hint: { secret_key: { set: true, last4: '4321' } },
  })
  expect((await leerIntegracion(empresa, 'stripe'))?.llaves).toEqual({ secret_key: 'sk_otra_654321' })
})

test('what is stored is of no use in another place, changed, or without the key', async () => {
  await guardarLlaves(empresa, 'resend', { api_key: 're_secreta_1234' })
  await guardarLlaves(vecina, 'resend', { api_key: 're_vecina_1234' })
  const [{ value } = { value: '' }] = await consultar<{ value: string }>(
    `select value from company_integration_secrets where company_id = $1 and provider = 'resend'`,
    empresa,
  )
  expect(value).toMatch(/^v1:/)
  expect(value).not.toContain('secreta')
  const poner = (otro: string) =>
    consultar(
      `update company_integration_secrets set value = $2 where company_id = $1 and provider = 'resend'`,
      vecina,
      otro,
    )
  await poner(value)
  await expect(leerIntegracion(vecina, 'resend')).rejects.toThrow('does not open')
  await poner('re_en_claro')
  await expect(leerIntegracion(vecina, 'resend')).rejects.toThrow('not encrypted')
  vi.stubEnv('LLAVE_INTEGRACIONES', randomBytes(32).toString('base64'))
  await expect(leerIntegracion(empresa, 'resend')).rejects.toThrow('does not open')
  vi.stubEnv('LLAVE_INTEGRACIONES', '')
  await expect(guardarLlaves(empresa, 'resend', { api_key: 'x' })).rejects.toThrow('Falta la llave')
})

test('a service that cannot be reached is told without the address that holds its key', async () => {
  const fallo = await pedirAServicio('The map service', 'http://127.0.0.1:1/?key=secreta').catch(String)
  expect(fallo).toMatch(/^Error: The map service did not answer/)
  expect(fallo).not.toContain('secreta')
})
