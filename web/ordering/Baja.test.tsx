// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import Baja from '@/ordering/Baja.tsx'

afterEach(cleanup)

function abrir(busqueda: string, datos = new QueryClient()): void {
  render(
    <QueryClientProvider client={datos}>
      <MemoryRouter initialEntries={[`/baja${busqueda}`]}>
        <Baja />
      </MemoryRouter>
    </QueryClientProvider>,
  )
}

test.each([
  ['?c=1', {}, 'No pudimos darte de baja', 'La liga está incompleta.', 0],
  ['?c=1&t=2', { nombre: 'Ana' }, 'Listo, Ana', 'Ya no te mandaremos promociones.', 1],
  ['?c=1&t=2', {}, 'Listo', 'Ya no te mandaremos promociones.', 1],
  [
    '?c=1&t=2',
    Response.json({ error: 'No vale.' }, { status: 400 }),
    'No pudimos darte de baja',
    'No vale.',
    1,
  ],
])('%s answered with %j', async (busqueda, respuesta, titulo, texto, llamadas) => {
  const pedidas = fingirBackend({
    'public-menu': ({ cuerpo }) => {
      expect(cuerpo).toEqual({ c: '1', t: '2' })
      return respuesta
    },
  })
  abrir(busqueda)
  expect(await screen.findByRole('heading', { name: titulo })).toBeDefined()
  expect(document.body.textContent).toContain(texto)
  expect(pedidas).toHaveLength(llamadas)
})

test('a link that is opened again asks again', async () => {
  const pedidas = fingirBackend({ 'public-menu': () => ({ nombre: 'Ana' }) })
  const datos = new QueryClient()
  for (const veces of [1, 2]) {
    abrir('?c=1&t=2', datos)
    await screen.findByRole('heading', { name: 'Listo, Ana' })
    expect(pedidas).toHaveLength(veces)
    cleanup()
    await new Promise((seguir) => setTimeout(seguir))
  }
})
