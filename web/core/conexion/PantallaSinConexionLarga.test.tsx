// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

// The stubbed network and the stored time would otherwise reach whatever test runs next in this
// environment.
afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  localStorage.clear()
})

test('it tells since when, and looks for the network on demand', async () => {
  localStorage.setItem('tavrix-ultima-conexion', String(new Date(2027, 0, 1, 9, 5).getTime()))
  // Each stubbed fetch puts its own resolver here, so the probe stays open until the test answers
  // it.
  let contestar = (_respuesta: Response) => {}
  vi.stubGlobal('fetch', () => new Promise<Response>((listo) => (contestar = listo)))
  // Imported only now, because the store reads the remembered time once, while its module loads.
  const { PantallaSinConexionLarga } = await import('@/core/conexion/PantallaSinConexionLarga.tsx')
  render(<PantallaSinConexionLarga />)
  expect(screen.getByText(/^Última conexión: viernes/).textContent).toContain('09:05')

  fireEvent.click(screen.getByRole('button', { name: 'Revisar conexión' }))
  const boton = await screen.findByRole('button', { name: 'Revisando…' })
  expect(boton.getAttribute('aria-disabled')).toBe('true')
  // An empty 200 is no answer of the backend, so the probe fails; the button comes back because
  // the probe has ended.
  contestar(new Response())
  await screen.findByRole('button', { name: 'Revisar conexión' })
})
