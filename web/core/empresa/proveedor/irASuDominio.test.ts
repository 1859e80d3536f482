// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { irASuDominio } from '@/core/empresa/proveedor/irASuDominio.ts'

const replace = vi.fn()
function visitar(direccion: string, contesta = true) {
  // A `URL` has the same address fields as `location`; the added `replace` records the navigation
  // and performs none.
  vi.stubGlobal('location', Object.assign(new URL(direccion), { replace }))
  vi.stubGlobal('fetch', () => (contesta ? Promise.resolve(new Response()) : Promise.reject(new TypeError())))
  return irASuDominio('www.tacos.mx')
}
beforeEach(() => {
  // The mark left by one test would otherwise keep the next from sending anybody on.
  sessionStorage.clear()
  replace.mockClear()
})

test('visits go on to the restaurant’s own domain without what may be keys, and never in a circle', async () => {
  await visitar('https://tacos.tavrix.mx/menu?cupon=X#access_token=a')
  expect(String(replace.mock.lastCall?.[0])).toBe('https://www.tacos.mx/menu?cupon=X')
  // Same session, so the mark already equals the domain and the count stays at one.
  await visitar('https://tacos.tavrix.mx/')
  expect(replace).toHaveBeenCalledTimes(1)
})

// The first three return before any request; in the last the request is rejected, which ends the
// attempt.
test.each([
  ['the office', 'https://tacos.tavrix.mx/pos/caja', true],
  ['a server in the house', 'http://tacos.localhost:4000/', true],
  ['the domain itself', 'https://www.tacos.mx/', true],
  ['a domain that has run out', 'https://tacos.tavrix.mx/', false],
])('%s keeps its visitors', async (_caso, direccion, contesta) => {
  await visitar(direccion, contesta)
  expect(replace).not.toHaveBeenCalled()
})
