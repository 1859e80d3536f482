// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { Link, MemoryRouter, Route, Routes } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { LimiteErrorRuta } from '@/core/pantalla/LimiteErrorRuta.tsx'

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

function Rota(): never {
  throw new Error('sin datos')
}

test('a screen that fails says so, and leaving it brings the next one', () => {
  const registro = vi.spyOn(console, 'error').mockImplementation(() => {})
  render(
    <MemoryRouter initialEntries={['/bien']}>
      <Link to="/rota">ir a la rota</Link>
      <Link to="/bien">volver</Link>
      <LimiteErrorRuta>
        <Routes>
          <Route path="/rota" element={<Rota />} />
          <Route path="/bien" element={<p>Todo bien</p>} />
        </Routes>
      </LimiteErrorRuta>
    </MemoryRouter>,
  )
  fireEvent.click(screen.getByText('ir a la rota'))
  expect(screen.getByRole('alert').textContent).toContain('Esta pantalla tuvo un problema')
  expect(registro).toHaveBeenCalledWith(
    '[App] error al mostrar la pantalla',
    new Error('sin datos'),
    expect.any(String),
  )

  fireEvent.click(screen.getByText('volver'))
  expect(screen.queryByRole('alert')).toBeNull()
  screen.getByText('Todo bien')
})
