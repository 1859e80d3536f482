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
import { horarioDePedidos } from '@/site/informacion/useHorarioDePedidos.ts'
import Nosotros from '@/site/Nosotros.tsx'
import Privacidad from '@/site/Privacidad.tsx'

function abrir(pagina: ReactNode, contenido: ContenidoEmpresa, mas: Partial<Empresa> = {}) {
  const company = { id: 'e1', name: 'Comal', country: 'MX', contact: {}, branding: {}, ...mas } as Empresa
  fijarEmpresaActual(company)
  const consultas = new QueryClient({ defaultOptions: { queries: { staleTime: Number.POSITIVE_INFINITY } } })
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
  fijarEmpresaActual(null)
})

test('hours that nobody has set are the usual ones', () => {
  expect(horarioDePedidos(null)).toEqual({
    abre: '10:00',
    cierra: '22:00',
    dias: ['lunes', 'martes', 'miercoles', 'jueves', 'viernes', 'sabado'],
  })
  const puestas = { web_open_time: '13:30:00', web_close_time: null, web_schedule_days: ['lunes'] }
  expect(horarioDePedidos(puestas)).toEqual({ abre: '13:30', cierra: '22:00', dias: ['lunes'] })
})

test("a restaurant's story takes the place of the usual one, text by text", () => {
  const values = ['Uno', 'Dos', 'Tres', 'Cuatro', 'Cinco'].map((title) => ({ title }))
  abrir(<Nosotros />, { about: { title: 'Así empezó', values } }, { contact: { city: 'Puebla' } })
  screen.getByRole('heading', { level: 1, name: 'Así empezó' })
  screen.getByText('Una mesa donde todos caben en Puebla.')
  expect(screen.getAllByRole('heading', { level: 3 })).toHaveLength(5)
  cleanup()
  abrir(<Nosotros />, { about: { title: ' ', values: [] } })
  screen.getByRole('heading', { level: 1, name: 'Comal' })
  screen.getByRole('heading', { level: 3, name: 'Todos caben' })
})

test("customers read the restaurant's own notice, or one that names the law of its country", () => {
  const contact = { phone: '2220187441', email: 'hola@comal.test', address: 'Calle 5' }
  abrir(<Privacidad />, { privacy: { body: 'Solo para tu pedido.' } }, { contact })
  screen.getByText('Última actualización: —')
  expect(screen.getAllByRole('listitem').map(({ textContent }) => textContent)).toEqual([
    'Teléfono: 222 018 74 41',
    'Correo: hola@comal.test',
    'Domicilio: Calle 5',
  ])
  cleanup()
  abrir(<Privacidad />, {})
  screen.getByText('Última actualización: 7 de noviembre de 2026')
  screen.getByText('LFPDPPP')
  expect(screen.getAllByRole('heading', { level: 2 })).toHaveLength(9)
  cleanup()
  abrir(<Privacidad />, {}, { country: 'CO' })
  expect(screen.queryByText('LFPDPPP')).toBeNull()
  screen.getByText(/la legislación aplicable/)
})
