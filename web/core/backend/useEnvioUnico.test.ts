// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { useEnvioUnico } from '@/core/backend/useEnvioUnico.ts'

// Vitest lifts this above the imports, so the hook already gets the fake `rpcSeguro`.
vi.mock('@/core/backend/rpcSeguro.ts', () => ({ rpcSeguro: vi.fn() }))

test('a form keeps its key until it hears that it counts', async () => {
  const llamada = vi.mocked(rpcSeguro)
  const releer = vi.fn()
  const { result } = renderHook(() => useEnvioUnico(releer))
  const perdida = { data: null, error: { message: 'Failed to fetch', code: '' }, status: 0 }
  const rechazo = (message: string, hint?: string) => ({
    data: null,
    error: { message, code: 'P0001', hint },
    status: 400,
  })
  const hecha = { data: null, error: null, status: 204 }
  const respuestas = [
    perdida,
    rechazo('Stock insuficiente'),
    hecha,
    perdida,
    rechazo('Ya quedó', 'ya_registrado'),
    hecha,
  ]
  const envios = []
  for (const respuesta of respuestas) {
    llamada.mockResolvedValueOnce(respuesta)
    // One after the other, since the tries share the key in the hook's ref and take the prepared
    // answers in order.
    envios.push(await result.current('fijar_stock', { p_branch: 'b', p_ingredient: 'i', p_nuevo: 1 }))
  }
  // A success shows as true, anything else as its message.
  expect(envios.map((envio) => envio.hecho || envio.mensaje)).toEqual([
    expect.stringContaining('no se registrará dos veces'),
    'Stock insuficiente',
    true,
    expect.stringContaining('no se registrará dos veces'),
    'Ya quedó',
    true,
  ])
  // Also after a lost answer: whoever closes the form then would find the old figures, and book it again.
  expect(releer).toHaveBeenCalledTimes(envios.length)
  const claves = llamada.mock.calls.map(([, argumentos]) => (argumentos as { p_clave: string }).p_clave)
  const distintas = [...new Set(claves)]
  // Each key is shown by the place of its first use. A lost answer and a plain refusal keep key 0
  // until the third try succeeds; key 1 outlives a lost answer and ends with `ya_registrado`, so
  // the last try gets key 2.
  expect(claves.map((clave) => distintas.indexOf(clave))).toEqual([0, 0, 0, 1, 1, 2])
})
