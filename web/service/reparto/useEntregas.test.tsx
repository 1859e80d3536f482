// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { encolarEstado } from '@/service/reparto/EstadoPorEnviar.ts'
import { useEntregas } from '@/service/reparto/useEntregas.ts'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const abrir = () => {
  const consultas = new QueryClient()
  return renderHook(() => useEntregas('yo'), {
    wrapper: ({ children }) => <QueryClientProvider client={consultas}>{children}</QueryClientProvider>,
  }).result
}

test('what the backend has taken stays done without signal, also when the page is opened anew', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  let red = true
  fingirBackend({
    delivery_assignments() {
      if (!red) throw new TypeError('Failed to fetch')
      return [
        { id: 'a', status: 'en_route' },
        { id: 'b', status: 'assigned' },
      ]
    },
    health: () => ({}),
  })
  const pantalla = abrir()
  await waitFor(() => expect(pantalla.current.entregas).toHaveLength(2))

  red = false
  const entregada = encolarEstado([], { id: 'a', status: 'delivered' }, 0)
  act(() => pantalla.current.recargar(encolarEstado(entregada, { id: 'b', status: 'en_route' }, 0)))
  const quedan = [{ id: 'b', status: 'en_route' }]
  await waitFor(() => expect(pantalla.current.entregas).toEqual(quedan))
  cleanup()
  const otra = abrir()
  await waitFor(() => expect(otra.current.entregas).toEqual(quedan))
})
