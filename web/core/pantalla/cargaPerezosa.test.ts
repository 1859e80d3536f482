// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { importarConPaciencia } from '@/core/pantalla/cargaPerezosa.tsx'

const recargar = vi.spyOn(window.location, 'reload').mockImplementation(() => {})
const fallo = new TypeError('Failed to fetch dynamically imported module')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  recargar.mockClear()
  sessionStorage.clear()
})

async function terminar<Cosa>(carga: Promise<Cosa>): Promise<PromiseSettledResult<Cosa> | undefined> {
  const fin = Promise.allSettled([carga])
  await vi.runAllTimersAsync()
  return (await fin)[0]
}

test('a screen that did not arrive is asked for once more', async () => {
  const importar = vi.fn().mockRejectedValueOnce(fallo).mockResolvedValue('pantalla')
  expect(await terminar(importarConPaciencia(importar))).toMatchObject({ value: 'pantalla' })
  expect(recargar).not.toHaveBeenCalled()
})

test('a screen that is gone reloads the tab once, and never again', async () => {
  const importar = vi.fn().mockRejectedValue(fallo)
  expect(await terminar(importarConPaciencia(importar))).toMatchObject({ reason: fallo })
  expect(recargar).toHaveBeenCalledOnce()
  expect(await terminar(importarConPaciencia(importar))).toMatchObject({ reason: fallo })
  expect(recargar).toHaveBeenCalledOnce()
})
