// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { guardarSesionCaja } from '@/core/local/sesionCajaGuardada.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import type { ColaOffline } from '@/pos/cola/useColaOffline.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'
import { useSesionCaja } from '@/pos/sesion/useSesionCaja.ts'

test('a drawer whose opening somebody discards is closed at once', async () => {
  fingirBackend({ health: () => ({}), cash_register_sessions: () => [] })
  await guardarSesionCaja('ana', 'centro', { id: 'aqui', local: true } as SesionCaja)
  const apertura = { tipo: 'abrir_caja', estado: 'rechazado', payload: { session_id: 'aqui' } }
  let ops = [apertura as OperacionCola]
  const gestor = {
    cola: {
      mapa: {},
      cargar: async () => {},
      get ops() {
        return ops
      },
    },
  } as unknown as ColaOffline['gestor']
  const { result, rerender } = renderHook(() => useSesionCaja('ana', 'centro', { gestor, ops }))
  await vi.waitFor(() => expect(result.current.estado.fase).toBe('abierta'))

  ops = []
  act(() => rerender())
  await vi.waitFor(() => expect(result.current.estado.fase).toBe('cerrada'))
})

test('a gateway that says yes to everything takes no drawer away', async () => {
  const pedidas = fingirBackend({ health: () => ({}), cash_register_sessions: () => ({ status: 'ok' }) })
  await guardarSesionCaja('ana', 'centro', { id: 'suya' } as SesionCaja)
  const { result } = renderHook(() => useSesionCaja('ana', 'centro', { gestor: null, ops: [] }))
  // The session is asked for again because the gateway's answer did not count.
  await vi.waitFor(() => expect(pedidas.filter((una) => una !== 'health').length).toBeGreaterThan(1))
  expect(result.current.estado).toMatchObject({ fase: 'abierta', sesion: { id: 'suya' } })
})
