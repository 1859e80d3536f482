// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { tokenDeSesion } from '@/core/backend/tokenDeSesion.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'
import { CustomerProvider } from '@/site/CustomerProvider.tsx'
import { useCustomer } from '@/site/cliente/useCustomer.ts'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'
import { llamarApiPublica } from '@/site/pedidos/llamarApiPublica.ts'

vi.mock('@/core/backend/tokenDeSesion.ts', () => ({ tokenDeSesion: vi.fn() }))
afterEach(() => void vi.unstubAllGlobals())

test('requests name the restaurant and who asks, and refusals are told in words', async () => {
  fijarEmpresaActual({ id: 'e1' } as never)
  const firmas: [string, string | null][] = []
  const respuestas = [{ a: 1 }, Response.json(null), Response.json({ error: 'Ya no hay' }, { status: 409 })]
  const pedidas = fingirBackend({
    'public-menu': ({ url, cabeceras }) => {
      firmas.push([url.search, cabeceras.get('authorization')])
      // A hotel's sign-in page: taken for an answer, an order would count as made.
      return respuestas.shift() ?? new Response('<html>', { headers: { 'content-type': 'text/html' } })
    },
  })
  vi.mocked(tokenDeSesion).mockResolvedValue('de-ana')
  expect(await llamarApiCliente('order', { params: { id: '7' } })).toEqual({ a: 1 })
  expect(await llamarApiPublica('baja', { conSesion: true })).toEqual({})
  await expect(llamarApiCliente('promos')).rejects.toThrow('Ya no hay')
  vi.mocked(tokenDeSesion).mockResolvedValue(null)
  await expect(llamarApiPublica('baja', { conSesion: true })).rejects.toThrow('Failed to fetch')
  await expect(llamarApiCliente('me')).rejects.toThrow('Inicia sesión para continuar')
  expect(pedidas).toHaveLength(4)
  expect(firmas[0]).toEqual(['?action=order&company=e1&id=7', 'Bearer de-ana'])
  expect(firmas.map(([, firma]) => firma === 'Bearer de-ana')).toEqual([true, true, true, false])
})

function abrir(inicial: Partial<ValorSesion>) {
  let sesion = inicial
  const pagina = renderHook(useCustomer, {
    wrapper: ({ children }) => (
      <ContextoSesion value={{ loading: false, roleLoading: false, role: null, ...sesion } as ValorSesion}>
        <ContextoEmpresa value={{ company: { id: 'e1' } } as ValorEmpresa}>
          <CustomerProvider>{children}</CustomerProvider>
        </ContextoEmpresa>
      </ContextoSesion>
    ),
  })
  return {
    cliente: pagina.result,
    cambiar(nueva: Partial<ValorSesion>) {
      sesion = nueva
      pagina.rerender()
    },
  }
}

const ana = { id: 'ana' } as ValorSesion['user']

test('only the last answer counts, and a failure keeps what was there', async () => {
  vi.mocked(tokenDeSesion).mockResolvedValue('de-ana')
  const contestar: ((respuesta: unknown) => void)[] = []
  fingirBackend({ 'public-menu': () => new Promise((listo) => contestar.push(listo)) })
  const { cliente, cambiar } = abrir({ user: ana })
  act(() => void cliente.current.refresh())
  await waitFor(() => expect(contestar).toHaveLength(2))
  await act(async () => contestar[1]?.({ customer: { name: 'Segunda' } }))
  await act(async () => contestar[0]?.({ customer: { name: 'Primera' } }))
  await waitFor(() => expect(cliente.current.customer?.name).toBe('Segunda'))

  act(() => void cliente.current.refresh())
  await waitFor(() => expect(contestar).toHaveLength(3))
  await act(async () => contestar[2]?.(new Response('', { status: 500 })))
  await waitFor(() => expect(cliente.current.error).toBe(true))
  expect(cliente.current).toMatchObject({ loading: false, customer: { name: 'Segunda' } })
  // Nobody has to load the page anew for it.
  act(() => void window.dispatchEvent(new Event('online')))
  await waitFor(() => expect(contestar).toHaveLength(4))
  await act(async () => contestar[3]?.({ customer: { name: 'Tercera' } }))
  expect(cliente.current).toMatchObject({ error: false, customer: { name: 'Tercera' } })

  act(() => void cliente.current.refresh())
  cambiar({ user: null })
  expect(cliente.current).toMatchObject({ loading: false, error: false, customer: null, isCustomer: false })
})

test('the staff are no customers, nor is anybody whose role is not known yet', async () => {
  const pedidas = fingirBackend({ 'public-menu': () => ({}) })
  const { cliente, cambiar } = abrir({ user: ana, roleLoading: true })
  cambiar({ user: ana, role: 'cajero', companyId: 'e1' })
  expect(cliente.current.isCustomer).toBe(false)
  cambiar({ user: { id: 'cocina', email: 'cocina-1@pantallas.invalid' } as ValorSesion['user'] })
  expect(cliente.current.isCustomer).toBe(false)
  expect(pedidas).toEqual([])
})
