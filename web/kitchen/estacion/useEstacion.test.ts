// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { fingirBackend, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { guardarSesionEstacion, leerSesionEstacion } from '@/kitchen/estacion/SesionEstacion.ts'
import { useEstacion } from '@/kitchen/estacion/useEstacion.ts'

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  localStorage.clear()
})

test('a station comes back by itself, also when the backend had a bad moment, and not with a dead token', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: true })
  guardarSesion(sesionDe('cocina'))
  const pedidas = fingirBackend({
    kds_reanudar: () => Response.json({ message: 'restarting' }, { status: 503 }),
  })
  guardarSesionEstacion({ branch: 'centro', token: 'secreto' })
  const { result, unmount } = renderHook(() => useEstacion('centro', true))
  await waitFor(() => expect(pedidas).toContain('kds_reanudar'))
  expect(result.current.estacion).toBeNull()
  fingirBackend({ kds_reanudar: () => ({ modo: 'expedidor' }) })
  await vi.advanceTimersByTimeAsync(6_000)
  await waitFor(() => expect(result.current.estacion).toMatchObject({ modo: 'expedidor' }))
  unmount()

  fingirBackend({ kds_reanudar: () => null })
  const { result: otra } = renderHook(() => useEstacion('centro', true))
  await waitFor(() => expect(leerSesionEstacion()).toBeNull())
  expect(otra.current.estacion).toBeNull()
})
