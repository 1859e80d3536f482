// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useAltaUnica } from '@/core/backend/useAltaUnica.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'

afterEach(() => vi.unstubAllGlobals())

test('money whose answer got lost counts once, and a changed amount does not come on top', async () => {
  const guardadas = new Map<string, number>()
  let sePierde = false
  fingirBackend({
    health: () => ({}),
    costos_centrales: ({ cuerpo }) => {
      const [{ id, monto }] = cuerpo as [{ id: string; monto: number }]
      if (guardadas.has(id))
        return Response.json({ code: '23505', message: 'duplicate key' }, { status: 409 })
      // The row is stored before the status is chosen, so a 504 stands for work done whose answer
      // got lost.
      guardadas.set(id, monto)
      return new Response(null, { status: sePierde ? 504 : 201 })
    },
  })
  const { result } = renderHook(useAltaUnica)
  const agregar = async (monto: number) => {
    const costo = { fecha: '2027-01-01', concepto: 'Luz', monto }
    return (await result.current('costos_centrales', costo, costo))?.message ?? 'hecho'
  }
  sePierde = true
  expect(await agregar(100)).not.toBe('hecho')
  sePierde = false
  expect(await agregar(100)).toBe('hecho')
  expect(await agregar(100)).toBe('hecho')
  // The second call reused the id of the first, met 23505 and counted as done, which ended that
  // attempt. The third got a new id and is a cost of its own.
  expect([...guardadas.values()]).toEqual([100, 100])

  sePierde = true
  await agregar(200)
  sePierde = false
  // 250 goes out under the id of the lost 200 and is refused as a duplicate; since the form
  // differs, the hook reports it instead of claiming success.
  expect(await agregar(250)).toMatch('Ya quedó registrado')
  expect(await agregar(50)).toBe('hecho')
  expect([...guardadas.values()]).toEqual([100, 100, 200, 50])
})
