// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { LimiteErrorPagina } from '@/site/marco/LimiteErrorPagina.tsx'

/**
 * Shared by the page and the test: `Pagina` throws for as long as this is false.
 */
let llego = false

function Pagina() {
  if (!llego) throw new TypeError('Failed to fetch dynamically imported module')
  return 'Gringa'
}

test('a visitor is not sent to an administrator by a page that did not arrive, and gets it when it does', () => {
  // React reports the caught error to the console too, which would clutter the test's output.
  vi.spyOn(console, 'error').mockImplementation(() => {})
  render(
    <LimiteErrorPagina>
      <Pagina />
    </LimiteErrorPagina>,
  )
  expect(screen.getByRole('alert').textContent).toContain('Revisa tu conexión')
  llego = true
  // The retry clears the boundary's failure, so `Pagina` is drawn anew and finds the flag set.
  fireEvent.click(screen.getByRole('button', { name: 'Reintentar' }))
  screen.getByText('Gringa')
})
