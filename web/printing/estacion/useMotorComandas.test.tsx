// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import type { RenglonDePedido } from '@/printing/estacion/rondas.ts'
import { useMotorComandas } from '@/printing/estacion/useMotorComandas.ts'

/**
 * Mock factories are moved above the imports, so what they use has to be hoisted as well.
 */
const { renglones, imprimirComanda } = vi.hoisted(() => ({
  renglones: [] as RenglonDePedido[],
  imprimirComanda: vi.fn(async () => ({ ok: true })),
}))
// The change feed stays silent here, so new rounds are found by the 20-second timer alone.
vi.mock('@/core/cambios/useRealtimeSubscription.ts', () => ({ useRealtimeSubscription: () => {} }))
vi.mock('@/printing/imprimirComanda.ts', () => ({ imprimirComanda }))
vi.mock('@/printing/estacion/backendEstacion.ts', () => ({
  backendEstacion: () => ({
    // Hands out the shared array itself: pushing a line to it is how an order arrives.
    cargar: async () => renglones,
    releer: async () => renglones,
    reclamar: async () => 'si',
    confirmar: async () => undefined,
  }),
}))

test("what the bar prints says nothing of the kitchen's ticket, which is missing until it comes out", async () => {
  vi.useFakeTimers()
  const area = (id: string, host: string) =>
    [id, { id, nombre: id, impresora: { tipo: 'red', host, puerto: 9100, anchoMm: 80 } }] as const
  // One object for all renders, so changing its `areas` later reaches the engine without drawing
  // anew.
  const config = {
    areas: new Map([area('Cocina', '10.0.0.1'), area('Barra', '10.0.0.2')]),
    general: null,
    locales: new Set<string>(),
  }
  const { result } = renderHook(() =>
    useMotorComandas({ branchId: 'centro', config, refrescar: async () => {} }),
  )
  async function pedir(id: string, work_area_id: string): Promise<void> {
    await vi.advanceTimersByTimeAsync(1_000)
    renglones.push({
      ...{ id, order_id: id, batch_id: id, product_name: id, quantity: 1, notes: null, orders: null },
      ...{ created_at: new Date().toISOString(), recibido_en: null },
      products: { work_area_id, areas_extra: null, no_va_a_cocina: false },
    })
    // Longer than the 20 seconds between looks, so each order meets at least one: the first runs
    // from second 1 to 26 and is found at 20.
    await act(() => vi.advanceTimersByTimeAsync(25_000))
  }
  // Only the next print fails, which is the taco's; later ones fall back to `ok: true`.
  imprimirComanda.mockResolvedValueOnce({ ok: false, error: 'Sin papel' } as never)
  await pedir('taco', 'Cocina')
  await pedir('agua', 'Barra')
  // Newest first: the bar's water came out, the kitchen's taco did not. They differ in both
  // printer and area, so the taco's failure stays.
  expect(result.current.recientes.map(({ ok }) => ok)).toEqual([true, false])
  expect(result.current.ultimoFallo).toBe('Sin papel')
  // A ticket's key is its round and its area, and a reprint that succeeds clears the failure.
  await act(() => result.current.reimprimir('taco:Cocina'))
  expect(result.current.ultimoFallo).toBeNull()

  imprimirComanda.mockResolvedValueOnce({ ok: false, error: 'No contesta' } as never)
  await pedir('torta', 'Cocina')
  expect(result.current.ultimoFallo).toBe('No contesta')
  // The torta failed at the old address. The sope comes out at the new one and still clears that
  // failure, because the area is the same.
  config.areas.set(...area('Cocina', '10.0.0.3'))
  await pedir('sope', 'Cocina')
  expect(result.current.ultimoFallo).toBeNull()
})
