// @vitest-environment happy-dom
import { cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { EstadoCanal } from '@/core/cambios/abrirCanal.ts'
import type { Suscripcion } from '@/core/cambios/suscripciones.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'

/** A channel as the backend client gives it, in the test's hands. */
class CanalDePrueba {
  readonly suscripciones: Suscripcion[] = []
  /**
   * Holds the handler registered last, here that of the deletions. It can be called without a
   * change, because `orders` has no passing columns and its handler never looks inside.
   */
  avisar = () => {}
  /**
   * Does nothing until `subscribe` is called, which waits for `setAuth` to settle; a status sent
   * earlier would be lost.
   */
  cambiarEstado = (_estado: EstadoCanal) => {}
  readonly nombre: string

  constructor(nombre: string) {
    this.nombre = nombre
  }
  on(_tipo: string, suscripcion: Suscripcion, alCambiar: () => void) {
    this.suscripciones.push(suscripcion)
    this.avisar = alCambiar
    return this
  }
  subscribe(alCambiarEstado: (estado: EstadoCanal) => void) {
    this.cambiarEstado = alCambiarEstado
    return this
  }
}

let canales: CanalDePrueba[]
let retirados: unknown[]
const ultimo = () => canales.at(-1) as CanalDePrueba

beforeEach(() => {
  canales = []
  retirados = []
  vi.useFakeTimers()
  fingirBackend({ health: () => ({}) })
  // Each call makes a new channel, so `canales` keeps them in the order of opening and `ultimo` is
  // the one in use.
  vi.spyOn(clienteBackend, 'channel').mockImplementation((nombre) => {
    canales.push(new CanalDePrueba(nombre))
    return ultimo() as never
  })
  vi.spyOn(clienteBackend, 'removeChannel').mockImplementation(async (canal) => {
    retirados.push(canal)
    return 'ok'
  })
})

afterEach(() => {
  // Unmounting comes first: it closes the channel through `removeChannel`, which must still be the
  // mock.
  cleanup()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

function seguirPedidos(sucursal = 's1') {
  const onCambio = vi.fn()
  // List, options and function are new at every render, as in a careless screen. The id passed to
  // `onCambio` tells which render's function ran.
  const vista = renderHook(
    ({ id }) =>
      useRealtimeSubscription(['orders'], () => onCambio(id), 'pedidos', { filtro: `branch_id=eq.${id}` }),
    { initialProps: { id: sucursal } },
  )
  return { onCambio, ...vista }
}

test('a filtered table is also followed for its deletions, and another branch gets a channel of its own', async () => {
  const { onCambio, rerender, unmount } = seguirPedidos()
  // The number after `#` counts on across the tests, so the pattern leaves it open.
  expect(ultimo().nombre).toMatch(/^pedidos:branch_id=eq\.s1#/)
  expect(ultimo().suscripciones).toEqual([
    { event: '*', schema: 'public', table: 'orders', filter: 'branch_id=eq.s1' },
    { event: 'DELETE', schema: 'public', table: 'orders' },
  ])
  // The same content gives the same text, so the effect does not run again.
  rerender({ id: 's1' })
  expect(canales).toHaveLength(1)

  // This notice would reload after 500 ms, but the change of branch cancels it first; the one call
  // that arrives belongs to s2.
  ultimo().avisar()
  rerender({ id: 's2' })
  expect(retirados).toEqual([canales[0]])
  expect(ultimo().nombre).toMatch(/^pedidos:branch_id=eq\.s2#/)
  ultimo().avisar()
  await vi.advanceTimersByTimeAsync(500)
  expect(onCambio.mock.calls).toEqual([['s2']])

  unmount()
  expect(retirados).toEqual(canales)
})

test('a name that is used again at once gets a new channel, not the one that is closing', () => {
  seguirPedidos().unmount()
  seguirPedidos()
  expect(canales[0]?.nombre).not.toBe(canales[1]?.nombre)
})

test('what was missed is loaded once the channel has recovered', async () => {
  const { onCambio } = seguirPedidos()
  // Lets the promise of `setAuth` settle, so that the channel is subscribed and takes statuses.
  await vi.advanceTimersByTimeAsync(0)
  // Sends the statuses without a pause, then waits out the 300 ms of the resynchronisation.
  const estados = async (...lista: EstadoCanal[]) => {
    for (const estado of lista) ultimo().cambiarEstado(estado)
    await vi.advanceTimersByTimeAsync(300)
  }
  await estados('SUBSCRIBED')
  expect(onCambio).not.toHaveBeenCalled()
  // The two failures merely mark the channel as lost; the recovery asks for the one reload. The
  // first `SUBSCRIBED` had no loss before it.
  await estados('CHANNEL_ERROR', 'TIMED_OUT', 'SUBSCRIBED')
  expect(onCambio).toHaveBeenCalledTimes(1)
})

test('a channel that the backend closed is opened again', async () => {
  const { onCambio } = seguirPedidos()
  await vi.advanceTimersByTimeAsync(0)
  ultimo().cambiarEstado('CLOSED')
  await vi.advanceTimersByTimeAsync(5000)
  expect(canales).toHaveLength(2)
  // The loss is remembered outside the channel, so the first `SUBSCRIBED` of its successor counts
  // as a recovery.
  ultimo().cambiarEstado('SUBSCRIBED')
  await vi.advanceTimersByTimeAsync(300)
  expect(onCambio).toHaveBeenCalledTimes(1)
})

test('a page that comes back from the background loads anew; one that never left does not', async () => {
  const { onCambio } = seguirPedidos()
  const ver = async (estado: DocumentVisibilityState) => {
    // The handler reads the state when the event arrives, so the state has to change first.
    vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(estado)
    document.dispatchEvent(new Event('visibilitychange'))
    await vi.advanceTimersByTimeAsync(300)
  }
  await ver('visible')
  expect(onCambio).not.toHaveBeenCalled()
  await ver('hidden')
  await ver('visible')
  expect(onCambio).toHaveBeenCalledTimes(1)
})
