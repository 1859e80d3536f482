// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'
import { Ventajas } from '@/site/inicio/Ventajas.tsx'

test('the site promises to deliver only while a branch does', async () => {
  fijarEmpresaActual({ id: 'e1' } as Empresa)
  // One branch that delivers is enough: [false, true] keeps the promise of delivery, and [false,
  // false] gives way to pickup.
  for (const [reparten, promesa] of [
    [[false, true], 'Hasta tu puerta'],
    [[false, false], 'Para recoger'],
  ] as const) {
    const sucursales = reparten.map((delivery_enabled, id) => ({ id, ajustes: { delivery_enabled } }))
    fingirBackend({ carta_del_sitio: () => ({ sucursales }) })
    // Each case gets a client of its own, or the first carta could be answered from the cache in
    // the second.
    const { unmount } = render(
      <QueryClientProvider client={new QueryClient()}>
        <Ventajas />
      </QueryClientProvider>,
    )
    expect(await screen.findByText(promesa)).toBeTruthy()
    // Takes the first page out of the document before the second is drawn.
    unmount()
  }
})
