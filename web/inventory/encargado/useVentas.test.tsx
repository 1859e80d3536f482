// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { useVentas } from '@/inventory/encargado/useVentas.ts'

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('of a whole day only the order that changed is read again', async () => {
  const totales = new Map([
    ['uno', 100],
    ['dos', 50],
  ])
  const preguntas: (string | null)[] = []
  fingirBackend({
    health: () => ({}),
    orders: ({ url }) => {
      const nombrados = url.searchParams.get('id')
      preguntas.push(nombrados)
      return [...totales]
        .filter(([id]) => !nombrados || nombrados.includes(id))
        .map(([id, total]) => ({ id, total, items: [{ id: `renglon-${id}` }] }))
    },
  })
  let avisar = (_tabla: string, _cambio: object) => {}
  vi.spyOn(clienteBackend, 'channel').mockImplementation(() => {
    const escuchas: { tabla: string; alCambiar: (cambio: object) => void }[] = []
    avisar = (tabla, cambio) => escuchas.find((una) => una.tabla === tabla)?.alCambiar(cambio)
    const canal = {
      on: (_tipo: string, { table: tabla }: { table: string }, alCambiar: (cambio: object) => void) => {
        escuchas.push({ tabla, alCambiar })
        return canal
      },
      subscribe: () => canal,
    }
    return canal as never
  })
  vi.spyOn(clienteBackend, 'removeChannel').mockResolvedValue('ok')

  const { result } = renderHook(() => useVentas('centro', 'hoy'), {
    wrapper: ({ children }) => (
      <QueryClientProvider client={new QueryClient()}>{children}</QueryClientProvider>
    ),
  })
  const vistos = () => result.current.datos?.map(({ id, total }) => [id, total])
  await waitFor(() =>
    expect(vistos()).toEqual([
      ['uno', 100],
      ['dos', 50],
    ]),
  )

  totales.set('uno', 130).set('dos', 999)
  act(() => avisar('order_items', { eventType: 'INSERT', new: { id: 'nuevo', order_id: 'uno' }, old: {} }))
  await waitFor(() =>
    expect(vistos()).toEqual([
      ['dos', 50],
      ['uno', 130],
    ]),
  )
  totales.delete('dos')
  act(() => avisar('orders', { eventType: 'DELETE', new: {}, old: { id: 'dos' } }))
  await waitFor(() => expect(vistos()).toEqual([['uno', 130]]))
  // Feeds tell of what is deleted in every branch.
  act(() => avisar('order_items', { eventType: 'DELETE', new: {}, old: { id: 'ajeno' } }))
  expect(preguntas).toEqual([null, 'in.(uno)', 'in.(dos)'])
})
