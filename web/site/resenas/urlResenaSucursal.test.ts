// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'

const LIGA = 'https://resenas.test/centro'
/**
 * Answers as a backend does that lacks the function.
 */
const sinFuncion = () => new Response('{}', { status: 404 })

/** The module as a page that has just been opened has it. */
async function abrir() {
  // The links learnt so far live in a Map inside the module, so only a fresh import starts without
  // them. Both imports follow the same reset and therefore share one Map.
  vi.resetModules()
  const { urlResenaSucursal } = await import('@/site/resenas/urlResenaSucursal.ts')
  const { urlResenaEnCache } = await import('@/site/resenas/resenasGuardadas.ts')
  return { urlResenaSucursal, urlResenaEnCache }
}

// What the device remembers survives the reset of modules, so each test has to start by emptying
// it.
beforeEach(() => localStorage.clear())
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test("the branch's link is asked for once in six hours, and outlives the page and the network", async () => {
  // Only the date is faked; real timers go on, so the awaited calls can finish.
  vi.useFakeTimers({ toFake: ['Date'] })
  const pedidas = fingirBackend({ branches: () => ({ resena_url: LIGA }) })
  let pagina = await abrir()
  expect(await pagina.urlResenaSucursal('centro', true)).toBe(LIGA)
  expect(await pagina.urlResenaSucursal('centro', true)).toBe(LIGA)
  expect(pedidas).toEqual(['branches'])
  // Seven hours are past the six for which an answer holds, so the next call asks again.
  vi.setSystemTime(Date.now() + 7 * 3_600_000)
  await pagina.urlResenaSucursal('centro', true)
  expect(pedidas).toHaveLength(2)

  // The new page has an empty Map, so the link can only come from localStorage.
  pagina = await abrir()
  expect(pagina.urlResenaEnCache('centro')).toBe(LIGA)
  // With false nothing is asked: "centro" is answered from what was kept, and "norte", of which
  // nothing is known, gives null.
  expect(await pagina.urlResenaSucursal('centro', false)).toBe(LIGA)
  expect(await pagina.urlResenaSucursal('norte', false)).toBeNull()
  expect(pedidas).toHaveLength(2)
  fingirBackend({})
  expect(await pagina.urlResenaSucursal('centro', true)).toBe(LIGA)
})

test("an unusable link gives way to the restaurant's; only an answer is remembered", async () => {
  // The address lacks https, and the null expected below shows that it is turned down.
  const branches = () => ({ resena_url: 'http://resenas.test/sin-candado' })
  const { urlResenaSucursal } = await abrir()
  const sinRespuesta = fingirBackend({ branches, 'google-reviews': sinFuncion })
  expect(await urlResenaSucursal('centro', true)).toBeNull()
  expect(await urlResenaSucursal('centro', true)).toBeNull()
  // Two calls with two requests each, one for the branch and one for the restaurant: the failure
  // was not kept, so the second call asked both again.
  expect(sinRespuesta).toHaveLength(4)

  fingirBackend({ branches, 'google-reviews': () => ({ review_url: LIGA }) })
  expect(await urlResenaSucursal('centro', true)).toBe(LIGA)

  // A different branch, since "centro" has a remembered link by now.
  const sinLiga = fingirBackend({ branches, 'google-reviews': () => ({ error: 'Sin integración' }) })
  expect(await urlResenaSucursal('norte', true)).toBeNull()
  expect(await urlResenaSucursal('norte', true)).toBeNull()
  // An answer without a link does count as one: the null is kept, and the second call asks
  // nothing.
  expect(sinLiga).toHaveLength(2)
})
