// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { leerConexion } from '@/core/conexion/conexion.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { CargadorCuentas } from '@/pos/cuentas/CargadorCuentas.ts'
import { useSeguimiento } from '@/pos/cuentas/useSeguimiento.ts'

afterEach(() => {
  // Unmounting comes first, so that the hook's effects are cleaned up while the fake timers are
  // still in place.
  cleanup()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('a backend that is too busy to answer is given a rest, and no table passes for free meanwhile', async () => {
  vi.useFakeTimers()
  let ocupado = true
  const pedidas = fingirBackend({
    // A status of 500 is still an answer, so the connection must count as on line throughout.
    orders: () => (ocupado ? Response.json({ code: '57014', message: 'timeout' }, { status: 500 }) : []),
    health: () => ({}),
  })
  const alCambiar = vi.fn()
  const cargador = new CargadorCuentas('s', () => [], { alCambiar })
  const seguimiento = { branchId: 's', ops: [], canal: 'prueba', tablas: [] }
  renderHook(() => useSeguimiento(cargador, seguimiento))
  await act(() => vi.advanceTimersByTimeAsync(20_000))
  const preguntas = pedidas.filter((nombre) => nombre === 'orders').length
  // The lower bound proves that the loader asks again by itself, the upper one that it pauses
  // between attempts.
  expect(preguntas).toBeGreaterThan(1)
  expect(preguntas).toBeLessThan(7)
  expect([leerConexion().enLinea, alCambiar.mock.calls]).toEqual([true, []])

  ocupado = false
  // One more pause must fit into these five seconds; the empty list is now a real answer and is
  // reported.
  await act(() => vi.advanceTimersByTimeAsync(5_000))
  expect(alCambiar).toHaveBeenCalledOnce()
})
