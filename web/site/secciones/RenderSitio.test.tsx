// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { RenderSitio } from '@/site/secciones/RenderSitio.tsx'

afterEach(() => {
  cleanup()
  fijarEmpresaActual(null)
  vi.restoreAllMocks()
})

test('a section that cannot be drawn is left out, and the page stands', () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const aviso = vi.spyOn(console, 'warn').mockReturnValue()
  const rota = {
    get titulo(): string {
      throw new Error('rota')
    },
  }
  const secciones = [
    { id: 'mala', tipo: 'texto', datos: rota },
    { id: 'buena', tipo: 'texto', datos: { titulo: 'Nuestra casa', texto: 'Uno\n\nDos', cta: 'pedir' } },
  ]
  render(<RenderSitio sitio={{ secciones }} contenido={{}} />, { wrapper: MemoryRouter })

  expect(screen.getByRole('heading').textContent).toBe('Nuestra casa')
  expect(screen.getByRole('link', { name: 'Pedir ahora' }).getAttribute('href')).toBe('/menu')
  // Without a number there is nobody to write to.
  expect(screen.queryByRole('link', { name: 'WhatsApp' })).toBeNull()
  expect(aviso).toHaveBeenCalledWith('[sitio] la sección "mala" no se pudo pintar', expect.any(Error))
})
