import { expect, test, vi } from 'vitest'
import { RealtimeClient } from '@/core/backend/canalesPerezosos.ts'

const canal = { on: vi.fn(), subscribe: vi.fn() }
const cliente = {
  channel: vi.fn(() => canal),
  setAuth: vi.fn(async () => {}),
  removeChannel: vi.fn(async () => 'ok'),
  getChannels: () => [canal],
}
let fallos = 1
vi.mock('@supabase/realtime-js/dist/module/index.js', () => ({
  RealtimeClient: function Cliente() {
    if (fallos-- > 0) throw new Error('Sin red')
    return cliente
  },
}))

test('a feed waits for its code, ends when that does not come, and opens on the next try', async () => {
  const perezoso = new RealtimeClient('ws://backend.localhost', { params: { apikey: 'clave' } })
  await perezoso.setAuth()
  expect(perezoso.getChannels()).toEqual([])

  const seguir = vi.fn()
  perezoso.channel('pedidos').subscribe(seguir)
  await vi.waitFor(() => expect(seguir).toHaveBeenCalledExactlyOnceWith('CLOSED'))

  const abierto = perezoso.channel('pedidos').on('system', {}, seguir)
  await perezoso.setAuth()
  expect(cliente.setAuth).toHaveBeenCalledOnce()
  abierto.subscribe(seguir)
  await vi.waitFor(() => expect(canal.subscribe).toHaveBeenCalledExactlyOnceWith(seguir))
  expect(canal.on).toHaveBeenCalledOnce()
  await perezoso.removeChannel(abierto)
  expect(cliente.removeChannel).toHaveBeenCalledWith(canal)

  // Left before it was there.
  const dejado = perezoso.channel('mesas')
  void perezoso.removeChannel(dejado)
  dejado.subscribe(seguir)
  await vi.waitFor(() => expect(cliente.removeChannel).toHaveBeenCalledTimes(2))
  expect(canal.subscribe).toHaveBeenCalledOnce()
})
