// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { activarModoSinInternet } from '@/app/trabajador/registro.ts'

test('tills open without network also on a host that answers unknown addresses with the page', async () => {
  vi.stubEnv('DEV', false)
  const register = vi.fn(async (guion: string) => {
    if (guion === '/sw') throw new DOMException('The script has an unsupported MIME type', 'SecurityError')
    return Object.assign(new EventTarget(), { installing: null, waiting: null })
  })
  vi.stubGlobal('navigator', { serviceWorker: { register } })
  activarModoSinInternet()
  await vi.waitFor(() => expect(register).toHaveBeenLastCalledWith('/sw.js', { scope: '/pos' }))
})
