// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { almacenLocal } from '@/core/local/almacenLocal.ts'
import { fingirBackend, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { ContextoSesion, type ValorSesion } from '@/core/sesion/useAuth.ts'
import { ContextoSucursal, type ValorSucursal } from '@/core/sucursal/useBranch.ts'
import { ColaOperaciones } from '@/pos/cola/ColaOperaciones.ts'
import { dispositivoRegistrado } from '@/pos/cola/dispositivo.ts'
import { cobro, pedido, retiro } from '@/pos/cola/pruebas/operaciones.ts'
import { useColaOffline } from '@/pos/cola/useColaOffline.ts'

afterEach(() => {
  // A hook left mounted would go on working into the next test.
  cleanup()
  vi.useRealTimers()
})

/**
 * The wrapper reads this on each render, so a test that changes it must render again for the hook
 * to see the new branch.
 */
let sucursal = ''
/**
 * 'lejos' and 'dejada', named in the queues that the last two tests fill, are left out: their
 * operations have to be dealt with although no such branch is listed.
 */
const branches = [{ id: 'centro' }, { id: 'norte' }, { id: 'sur' }]
const wrapper = ({ children }: { children: ReactNode }) => (
  <ContextoSesion value={{ user: { id: 'ana' } } as ValorSesion}>
    <ContextoSucursal value={{ branches, currentBranchId: sucursal } as unknown as ValorSucursal}>
      {children}
    </ContextoSucursal>
  </ContextoSesion>
)

test('a till that comes back to a branch can sell there without network again', async () => {
  // Read anew at each call, so the test can later put a pending answer in its place.
  let respuesta: Promise<string> = Promise.resolve('C1')
  const pedidas = fingirBackend({ health: () => ({}), registrar_dispositivo_pos: () => respuesta })
  guardarSesion(sesionDe('ana'))
  sucursal = 'centro'
  const { rerender } = renderHook(() => useColaOffline(), { wrapper })
  const cambiarA = (otra: string) => {
    sucursal = otra
    rerender()
  }
  const registrada = (cual: string) =>
    vi.waitFor(async () => expect(await dispositivoRegistrado(cual)).toBe(true))

  await registrada('centro')
  cambiarA('norte')
  await registrada('norte')
  // Registering 'norte' has to take the registration of 'centro' away.
  expect(await dispositivoRegistrado('centro')).toBe(false)
  cambiarA('centro')
  await registrada('centro')

  // The answer about a branch that the till has left again takes nothing from the one it is in.
  const { promise, resolve } = Promise.withResolvers<string>()
  respuesta = promise
  cambiarA('norte')
  // Centro, norte, centro and norte again make four. Going back before the fourth question is sent
  // would leave no late answer to test.
  await vi.waitFor(() =>
    expect(pedidas.filter((nombre) => nombre === 'registrar_dispositivo_pos')).toHaveLength(4),
  )
  cambiarA('centro')
  resolve('C7')
  // Nothing visible marks the arrival of an answer that must change nothing, and 'centro' was
  // registered already, so waiting for that would pass at once. The 50 ms give a wrong removal
  // time to happen.
  await new Promise((listo) => setTimeout(listo, 50))
  expect(await dispositivoRegistrado('centro')).toBe(true)
})

test('a till whose first question met a busy backend can sell without network all the same', async () => {
  // Faked before the hook is rendered, so that the timers it sets are under the test's control.
  vi.useFakeTimers()
  let ocupado = true
  const pedidas = fingirBackend({
    health: () => ({}),
    registrar_dispositivo_pos: () => (ocupado ? Response.json({ code: 'PGRST001' }, { status: 503 }) : 'C2'),
  })
  guardarSesion(sesionDe('ana'))
  sucursal = 'sur'
  renderHook(() => useColaOffline(), { wrapper })
  await act(() => vi.advanceTimersByTimeAsync(1_000))
  ocupado = false
  await act(() => vi.advanceTimersByTimeAsync(60_000))
  expect(await dispositivoRegistrado('sur')).toBe(true)
  // One question refused with 503 and one answered with C2; a third would mean that it goes on
  // asking after success.
  expect(pedidas.filter((nombre) => nombre === 'registrar_dispositivo_pos')).toHaveLength(2)
})

test('what was done in another branch before the page was loaded is sent from here', async () => {
  const pedidas = fingirBackend({
    health: () => ({}),
    registrar_dispositivo_pos: () => 'C3',
    registrar_retiro: () => null,
  })
  guardarSesion(sesionDe('ana'))
  // Stored before the hook is rendered, as an earlier page would have left it.
  await new ColaOperaciones(almacenLocal(), 'cola:ana:lejos').encolar(retiro('caja'))
  sucursal = 'centro'
  renderHook(() => useColaOffline(), { wrapper })
  await vi.waitFor(() => expect(pedidas).toContain('registrar_retiro'))
})

test('the cash of a charge reaches a manager also where its person works no more and its order was refused', async () => {
  const avisos: unknown[] = []
  fingirBackend({
    health: () => ({}),
    registrar_dispositivo_pos: () => 'C3',
    reclamar_comanda: () => false,
    crear_pedido_local: () => Response.json({ code: 'P0001', message: 'No tienes permiso' }, { status: 400 }),
    registrar_conflicto_sync: ({ cuerpo }) => {
      avisos.push((cuerpo as { p_tipo: string }).p_tipo)
      return `nota-${avisos.length}`
    },
  })
  guardarSesion(sesionDe('ana'))
  const cola = new ColaOperaciones(almacenLocal(), 'cola:ana:dejada')
  await cola.encolar(pedido('p1'))
  await cola.encolar(cobro(['p1']))
  sucursal = 'centro'
  renderHook(() => useColaOffline(), { wrapper })
  // Both notices must come, the order's first: the charge is reported although the order it names
  // was refused.
  await vi.waitFor(() => expect(avisos).toEqual(['crear_pedido', 'cobrar']))
})
