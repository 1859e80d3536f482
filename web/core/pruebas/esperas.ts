import { afterAll, vi } from 'vitest'

// A wait ends as soon as what it waits for is there, so a long limit costs nothing until something is broken. The second
// that both libraries give is less than a busy machine may take.
const ESPERA_MS = 10_000

const { waitFor } = vi
vi.waitFor = (mirar, opciones = ESPERA_MS) => waitFor(mirar, opciones)

if ('document' in globalThis) {
  const { configure } = await import('@testing-library/react')
  configure({ asyncUtilTimeout: ESPERA_MS })

  // The limit of a request runs by the machine's clock, not by the one that a test puts forward.
  const { setTimeout } = globalThis
  AbortSignal.timeout = (ms) => {
    const limite = new AbortController()
    setTimeout(() => limite.abort(new DOMException('The operation timed out', 'TimeoutError')), ms)
    return limite.signal
  }
}

// A page that fetches a part of itself when its test ends would find its world gone.
afterAll(() => vi.dynamicImportSettled())
