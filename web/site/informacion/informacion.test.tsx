// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, render, screen } from '@testing-library/react'
import type { ReactNode } from 'react'
import { MemoryRouter } from 'react-router'
import { afterEach, expect, test } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { CLAVE_CONTENIDO } from '@/core/sitio/useContenidoEmpresa.ts'
import { horariosDePedidos } from '@/site/informacion/useHorariosDePedidos.ts'
import type { SucursalDelSitio } from '@/site/menu/cartaDelSitio.ts'
import Nosotros from '@/site/Nosotros.tsx'
import Privacidad from '@/site/Privacidad.tsx'

/**
 * Renders a page as one restaurant's visitors get it. The company is a bare Mexican one, and the
 * fields in mas replace its own, so a test names just what matters to it.
 */
function abrir(pagina: ReactNode, contenido: ContenidoEmpresa, mas: Partial<Empresa> = {}) {
  const company = { id: 'e1', name: 'Comal', country: 'MX', contact: {}, branding: {}, ...mas } as Empresa
  // The company is given twice, here for code that asks the module and below through the context
  // for useTenant. Both have to be the same one, or parts of a page would speak of different
  // restaurants.
  fijarEmpresaActual(company)
  // Data that never goes stale is not fetched again on mount, so the pages work with the content
  // put in the cache below.
  const consultas = new QueryClient({ defaultOptions: { queries: { staleTime: Number.POSITIVE_INFINITY } } })
  // The second part of the key is the id of the company above: the two have to change together.
  consultas.setQueryData([CLAVE_CONTENIDO, 'e1'], contenido)
  const valor = { company, branding: company.branding, contact: company.contact } as ValorEmpresa
  render(
    <QueryClientProvider client={consultas}>
      <ContextoEmpresa value={valor}>
        <MemoryRouter>{pagina}</MemoryRouter>
      </ContextoEmpresa>
    </QueryClientProvider>,
  )
}

afterEach(() => {
  cleanup()
  // The current company lives outside React, so unmounting does not clear it; left in place, it
  // would carry over into the next test.
  fijarEmpresaActual(null)
})

test('the hours in which orders are taken are told of each branch, and only where it takes any', () => {
  const sucursal = (name: string, abre: string, web_enabled = true) =>
    ({
      name,
      ajustes: {
        ...{ web_enabled, web_open_time: abre, web_close_time: '22:00:00' },
        web_schedule_days: ['sabado', 'miercoles'],
      },
    }) as SucursalDelSitio
  const [roma, sur, norte] = [
    sucursal('Roma', '09:00:00'),
    sucursal('Sur', '13:00:00'),
    sucursal('Norte', '13:00:00'),
  ] as const
  // The settings list Saturday first, yet Wednesday is expected first: the order comes from
  // SEMANA, not from the branch.
  const dias = 'Miércoles, Sábado'
  // Sur and Norte share hours and days and so fall into one entry, while Roma opens at 09:00 and
  // keeps its own. Entries stand in the order in which their hours first turn up.
  expect(horariosDePedidos([roma, sur, norte])).toEqual([
    { sucursales: ['Roma'], horas: '09:00 – 22:00 hrs', dias },
    { sucursales: ['Sur', 'Norte'], horas: '13:00 – 22:00 hrs', dias },
  ])
  // Nueva takes no orders from the site and drops out. One timetable is left, and a single one is
  // told without the names of its branches.
  expect(horariosDePedidos([sur, norte, sucursal('Nueva', '10:00:00', false)])).toEqual([
    { sucursales: [], horas: '13:00 – 22:00 hrs', dias },
  ])
  expect(horariosDePedidos([sucursal('Nueva', '13:00:00', false)])).toEqual([])
})

test("a restaurant's story takes the place of the usual one, text by text", () => {
  // Five, since VALORES_NOSOTROS has four: the count of headings then shows that the restaurant's
  // values replace the usual ones and are not mixed with them.
  const values = ['Uno', 'Dos', 'Tres', 'Cuatro', 'Cinco'].map((title) => ({ title }))
  abrir(<Nosotros />, { about: { title: 'Así empezó', values } }, { contact: { city: 'Puebla' } })
  screen.getByRole('heading', { level: 1, name: 'Así empezó' })
  screen.getByText('Una mesa donde todos caben en Puebla.')
  expect(screen.getAllByRole('heading', { level: 3 })).toHaveLength(5)
  cleanup()
  // A title of blanks and an empty list count as nothing written, so the company's name and the
  // usual values return.
  abrir(<Nosotros />, { about: { title: ' ', values: [] } })
  screen.getByRole('heading', { level: 1, name: 'Comal' })
  screen.getByRole('heading', { level: 3, name: 'Todos caben' })
})

test("customers read the restaurant's own notice, or one that names the law of its country", () => {
  const contact = { phone: '2220187441', email: 'hola@comal.test', address: 'Calle 5' }
  abrir(<Privacidad />, { privacy: { body: 'Solo para tu pedido.' } }, { contact })
  screen.getByText('Última actualización: —')
  // The entries come in the order of ListaContacto, with the phone grouped by formatearTelefono.
  // No city is given, so the address ends without a comma.
  expect(screen.getAllByRole('listitem').map(({ textContent }) => textContent)).toEqual([
    'Teléfono: 222 018 74 41',
    'Correo: hola@comal.test',
    'Domicilio: Calle 5',
  ])
  cleanup()
  abrir(<Privacidad />, {})
  screen.getByText('Última actualización: 3 de enero de 2027')
  screen.getByText('LFPDPPP')
  expect(screen.getAllByRole('heading', { level: 2 })).toHaveLength(9)
  cleanup()
  // Only the country differs from the render before, so the missing name of the law can be due to
  // nothing else.
  abrir(<Privacidad />, {}, { country: 'CO' })
  expect(screen.queryByText('LFPDPPP')).toBeNull()
  // Nobody is named who does not get any data.
  const ofrece = { domicilio: [], recoger: [], tarjeta: false } as unknown as Empresa['ofrece']
  cleanup()
  abrir(<Privacidad />, {}, { country: 'CO', ofrece })
  expect(document.body.textContent).not.toMatch(/Stripe|el de Meta|WhatsApp|Instagram/)
  screen.getByText(/la legislación aplicable/)
})
