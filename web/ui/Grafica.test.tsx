// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'

const grafica = async () => {
  // Loads the component afresh, so that its imports meet the mock of this test and not a module
  // kept from the one before. `vi.doMock` is not hoisted, so each test has to call it before this
  // function.
  vi.resetModules()
  const { Grafica } = await import('@/ui/Grafica.tsx')
  render(
    <Grafica
      titulo="Últimos 2 meses"
      forma="columnas"
      eje="Mes"
      puntos={[
        { etiqueta: 'dic', valores: [200, -30] },
        { etiqueta: 'ene', valores: [150, 40] },
      ]}
      series={[{ nombre: 'Venta' }, { nombre: 'Utilidad' }]}
      escribir={(valor) => `$${valor}`}
    />,
  )
}

const Dibujo = () => <svg aria-hidden />

const celdas = () => screen.getAllByRole('cell').map(({ textContent }) => textContent)

afterEach(() => {
  cleanup()
  vi.doUnmock('@/ui/DibujoDeGrafica.tsx')
})

test('a drawing is read as its figures, and gives way to their table', async () => {
  vi.doMock('@/ui/DibujoDeGrafica.tsx', () => ({ DibujoDeGrafica: Dibujo }))
  await grafica()
  const dibujo = await screen.findByRole('img')
  // With two series, each figure is preceded by its series' name.
  expect(dibujo.getAttribute('aria-label')).toBe(
    'Últimos 2 meses: dic Venta $200 Utilidad $-30, ene Venta $150 Utilidad $40',
  )
  fireEvent.click(screen.getByRole('button', { name: 'Ver tabla' }))
  expect(celdas()).toEqual(['dic', '$200', '$-30', 'ene', '$150', '$40'])
})

test('without the code that draws, the table stands there', async () => {
  // A factory that throws makes the import of the drawing fail, as a lost network would.
  vi.doMock('@/ui/DibujoDeGrafica.tsx', () => {
    throw new Error('Failed to fetch dynamically imported module')
  })
  await grafica()
  await screen.findByRole('table')
  expect(celdas()).toContain('$-30')
  // With no drawing to go back to, the button that switches views is gone too.
  expect(screen.queryByRole('button')).toBeNull()
})
