// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'

const pedir = vi.fn<typeof fetch>(async () => Response.json([]))

beforeEach(() => {
  vi.resetModules()
  // Each test makes the client anew, which the library warns of.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.stubGlobal('fetch', pedir)
  vi.stubEnv('VITE_SUPABASE_URL', '')
  window.location.href = 'http://demo.localhost:4000/pos'
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
  pedir.mockClear()
  localStorage.clear()
})

test('without an address of its own the backend is the server of the page', async () => {
  const { clienteBackend } = await import('@/core/backend/clienteBackend.ts')
  await clienteBackend.from('products').select('id')
  expect(pedir.mock.calls[0]?.[0]).toBe('http://demo.localhost:4000/rest/v1/products?select=id')
})

test('requests name the restaurant that the page shows at that moment', async () => {
  const { clienteBackend } = await import('@/core/backend/clienteBackend.ts')
  const { fijarEmpresaActual } = await import('@/core/empresa/empresaActual.ts')
  await clienteBackend.from('products').select('id')
  fijarEmpresaActual({ id: 'e1' } as Empresa)
  await clienteBackend.from('products').select('id')

  const [antes, despues] = pedir.mock.calls.map(([, opciones]) => new Headers(opciones?.headers))
  expect(antes?.get('x-tavrix-empresa')).toBeNull()
  expect(despues?.get('x-tavrix-empresa')).toBe('e1')
  expect(despues?.get('apikey')).toBeTruthy()
})

test('what no database can store does not keep the rest from arriving', async () => {
  const { clienteBackend } = await import('@/core/backend/clienteBackend.ts')
  const notas = 'al\u0000érgico \ud83d 🌮 C:\\u0000'
  await clienteBackend.from('order_items').insert({ notes: notas } as never)
  expect(JSON.parse(String(pedir.mock.calls[0]?.[1]?.body))).toEqual({ notes: 'alérgico  🌮 C:\\u0000' })
})

test('the stored session lies where the client looks for it', async () => {
  const { claveSesionBackend } = await import('@/core/backend/direccionBackend.ts')
  const clave = claveSesionBackend()
  expect(clave).toBe('sb-demo-auth-token')
  const vence = Math.floor(Date.now() / 1000) + 3600
  const sesion = { access_token: 'a', refresh_token: 'r', expires_at: vence, user: { id: 'u1' } }
  localStorage.setItem(String(clave), JSON.stringify(sesion))

  const { clienteBackend } = await import('@/core/backend/clienteBackend.ts')
  const { data } = await clienteBackend.auth.getSession()
  expect(data.session?.user.id).toBe('u1')
})
