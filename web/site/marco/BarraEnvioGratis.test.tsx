// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen } from '@testing-library/react'
import { MemoryRouter } from 'react-router'
import { expect, test } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { ID_DATOS } from '@/core/sitio/paginaServida.ts'
import { BarraEnvioGratis } from '@/site/marco/BarraEnvioGratis.tsx'

test('the ribbon stands from the first moment where the page came with its terms', () => {
  // The request for the menu never settles, so whatever the ribbon shows can come only from the
  // data in the page.
  fingirBackend({ carta_del_sitio: () => new Promise(() => {}) })
  const ajustes = { web_enabled: true, delivery_fee: 0, delivery_min_order: 150, envio_gratis: true }
  const datos = document.createElement('script')
  datos.id = ID_DATOS
  datos.type = 'application/json'
  // Roma delivers for nothing from 150 on, while Condesa has the same terms but charges 40.
  const entregas = [
    { id: 'b1', slug: 'roma', ajustes },
    { id: 'b2', slug: 'condesa', ajustes: { ...ajustes, delivery_fee: 40 } },
  ]
  datos.textContent = JSON.stringify({ empresa: { id: 'e1' }, entregas })
  document.body.append(datos)
  // Both branches deliver, so a missing ribbon at Condesa is due to its fee and not to the lack of
  // the service.
  fijarEmpresaActual({ id: 'e1', ofrece: { domicilio: ['roma', 'condesa'] } } as unknown as Empresa)
  const abrir = (ruta: string) =>
    render(
      <MemoryRouter initialEntries={[ruta]}>
        <QueryClientProvider client={new QueryClient()}>
          <BarraEnvioGratis />
        </QueryClientProvider>
      </MemoryRouter>,
    )
  abrir('/sucursales/cdmx/roma')
  expect(screen.getByText(/Envío a domicilio/).textContent).toBe(
    'Envío a domicilio gratis en compras mayores a $150',
  )
  // The capital in '/Sucursales' checks that the path is read without regard to case: were it not,
  // Condesa's page would not be taken for a branch's. Providencia is not among the branches, and
  // its page must not borrow Roma's terms.
  for (const otra of ['/Sucursales/cdmx/condesa', '/sucursales/jalisco/providencia']) {
    cleanup()
    expect(abrir(otra).container.textContent).toBe('')
  }
})
