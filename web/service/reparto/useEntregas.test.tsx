// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { encolarEstado } from '@/service/reparto/EstadoPorEnviar.ts'
import { useEntregas } from '@/service/reparto/useEntregas.ts'
import { useEntregasPerdidas } from '@/service/reparto/useEntregasPerdidas.ts'
import { avisar } from '@/ui/avisos.tsx'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const abrir = (quien = 'yo') => {
  const consultas = new QueryClient()
  return renderHook(() => useEntregas(quien), {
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

test('a driver is told of a delivery that was cancelled or handed to a colleague, and not of those that he has made', async () => {
  const error = vi.spyOn(avisar, 'error').mockImplementation(() => {})
  vi.stubGlobal(
    'Audio',
    class {
      play = async () => {}
    },
  )
  const estados = new Map<string, string | null>(
    ['Ana', 'Beto', 'Caro', 'Dina'].map((id) => [id, 'en_route']),
  )
  fingirBackend({
    delivery_assignments({ url }) {
      const pedida = url.searchParams.get('id')?.slice(3)
      if (pedida) return estados.get(pedida) ? [{ status: estados.get(pedida) }] : []
      return [...estados].flatMap(([id, status]) =>
        status === 'en_route' ? { id, status, order: { customer_name: id } } : [],
      )
    },
  })
  const pantalla = abrir('luis')
  const enCola = encolarEstado([], { id: 'Dina', status: 'delivered' }, 0)
  const { rerender } = renderHook(() => useEntregasPerdidas(pantalla.current, enCola))
  await waitFor(() => expect(pantalla.current.entregas).toHaveLength(4))
  rerender()
  estados.set('Ana', 'cancelled').set('Beto', null).set('Caro', 'delivered').set('Dina', 'cancelled')
  act(() => pantalla.current.recargar([]))
  await waitFor(() => expect(pantalla.current.entregas).toHaveLength(0))
  rerender()
  await waitFor(() => expect(error).toHaveBeenCalledTimes(2))
  expect(error.mock.calls.map(([titulo]) => titulo)).toEqual([
    'La entrega de Ana fue cancelada',
    'La entrega de Beto ya no está asignada a ti',
  ])
})
