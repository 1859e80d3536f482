// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen, within } from '@testing-library/react'
import { MemoryRouter, Route, Routes } from 'react-router'
import { afterEach, expect, test, vi } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import SucursalDetalle from '@/site/SucursalDetalle.tsx'
import Sucursales from '@/site/Sucursales.tsx'

// The test's page would try to load the frame.
vi.mock('@/site/sucursales/MapaSucursal.tsx', () => ({
  // Keeps the title, by which the tests tell that a map was shown.
  MapaSucursal: ({ titulo }: { titulo: string }) => <i title={titulo} />,
}))

/**
 * What a branch is without any contact or place; each one below overrides what it has.
 */
const FILA = { whatsapp: null, address: null, lat: null, lng: null }
/**
 * The first has a picture, a state and a chat number. The second has none of these, so its page is
 * made wholly of fallbacks.
 */
const BRANCHES = [
  {
    ...FILA,
    id: 's1',
    slug: 'centro',
    name: 'Centro',
    whatsapp: '+52 55 0187 4410',
    pagina: {
      estado: 'Nuevo León',
      descripcion: 'Con </script> y todo',
      imagen: '/fachada.webp',
      telefono: '55 0187 4410 ext. 3',
    },
  },
  { ...FILA, id: 's2', slug: 'norte', name: 'Norte', pagina: {} },
]

/**
 * Opens the site at a route with a restaurant of the given country and a pretended backend.
 */
function abrir(ruta: string, country = 'MX') {
  const company = { id: 'e1', name: 'Comal', country, contact: {}, branding: {} } as Empresa
  // Set before rendering, as plain functions read the restaurant from here while hooks take it
  // from the context.
  fijarEmpresaActual(company)
  fingirBackend({ branches: () => BRANCHES, company_content: () => [] })
  render(
    <QueryClientProvider client={new QueryClient()}>
      <ContextoEmpresa value={{ company, branding: {}, contact: {} } as ValorEmpresa}>
        <MemoryRouter initialEntries={[ruta]}>
          <Routes>
            <Route path="/sucursales" element={<Sucursales />} />
            <Route path="/sucursales/:estado/:sucursal" element={<SucursalDetalle />} />
          </Routes>
        </MemoryRouter>
      </ContextoEmpresa>
    </QueryClientProvider>,
  )
}

afterEach(() => {
  cleanup()
  // The current restaurant is shared by the module and would otherwise reach the next test.
  fijarEmpresaActual(null)
})

test('the list leads to every branch, by picture or map, and to a chat where there is one', async () => {
  abrir('/sucursales')
  // The articles are expected in the order of the rows.
  const [centro, norte] = await screen.findAllByRole('article')
  if (!centro || !norte) throw new Error('Two branches have a page')
  within(centro).getByAltText('Fachada Comal — Centro')
  expect(within(centro).getByRole('link', { name: 'Ver sucursal' }).getAttribute('href')).toBe(
    '/sucursales/nuevo-leon/centro',
  )
  within(centro).getByRole('link', { name: 'WhatsApp' })
  within(centro).getByRole('link', { name: '55 0187 4410 ext. 3' })
  // Without a picture the map takes its place.
  within(norte).getByTitle('Mapa Comal — Norte')
  expect(within(norte).queryByRole('link', { name: 'WhatsApp' })).toBeNull()
})

test("a branch's page tells search engines of it; an address without a branch leads to the list", async () => {
  abrir('/sucursales/nuevo-leon/centro')
  await screen.findByRole('heading', { level: 1, name: 'Comal — Centro' })
  const datos = document.querySelector('script[type="application/ld+json"]')?.textContent ?? ''
  // The closing tag in the description must come back whole, neither ending the script early nor
  // spoiling the JSON.
  expect(JSON.parse(datos)).toMatchObject({ '@type': 'Restaurant', description: 'Con </script> y todo' })
  expect(document.title).toBe('Comal — Centro')
  // Without this the earlier page would stay in the document beside the next one.
  cleanup()
  // This branch lies under "nuevo-leon", so "mx" finds it neither directly nor by way of the
  // country's code.
  abrir('/sucursales/mx/centro')
  await screen.findByRole('heading', { level: 1, name: 'Sucursales' })
  cleanup()
  // Where it was before branches abroad had their own country in their address.
  abrir('/sucursales/mx/norte', 'ES')
  // With no state, the branch's address has the country's code, "es"; the old "mx" finds nothing
  // first and is then tried as "es".
  await screen.findByRole('heading', { level: 1, name: 'Comal — Norte' })
})
