// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { Suspense } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { cargaPerezosa, importarConPaciencia } from '@/core/pantalla/cargaPerezosa.tsx'
import { LimiteErrorPantalla } from '@/core/pantalla/LimiteErrorPantalla.tsx'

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

test('a screen that is gone reloads the tab once, when there is network, and never again', async () => {
  const importar = vi.fn().mockRejectedValue(fallo)
  // The device has a network, and nobody answers.
  const red = vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'))
  expect(await terminar(importarConPaciencia(importar))).toMatchObject({ reason: fallo })
  expect(recargar).not.toHaveBeenCalled()
  red.mockImplementation(async () => new Response())
  expect(await terminar(importarConPaciencia(importar))).toMatchObject({ reason: fallo })
  expect(recargar).toHaveBeenCalledOnce()
  expect(await terminar(importarConPaciencia(importar))).toMatchObject({ reason: fallo })
  expect(recargar).toHaveBeenCalledOnce()
})

test('whoever comes back to a screen that did not arrive gets it once the network is there', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const importar = vi.fn().mockRejectedValue(fallo)
  const Promociones = cargaPerezosa(importar)
  const visitar = async () => {
    cleanup()
    await act(async () => {
      render(
        <LimiteErrorPantalla ruta="/promociones">
          <Suspense>
            <Promociones />
          </Suspense>
        </LimiteErrorPantalla>,
      )
    })
    await act(() => vi.runAllTimersAsync())
  }
  await visitar()
  screen.getByRole('alert')
  importar.mockResolvedValue({ default: () => 'Dos por uno' })
  await visitar()
  screen.getByText('Dos por uno')
})
