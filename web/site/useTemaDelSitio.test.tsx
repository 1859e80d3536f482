// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, renderHook } from '@testing-library/react'
import type { ReactNode } from 'react'
import { afterEach, expect, test } from 'vitest'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import { CLAVE_CONTENIDO } from '@/core/sitio/useContenidoEmpresa.ts'
import { useTemaDelSitio } from '@/site/useTemaDelSitio.ts'

afterEach(() => {
  cleanup()
  fijarEmpresaActual(null)
})

test.each([
  ['no design', undefined, undefined, 'oscuro'],
  ['a design that is hidden', { modo: 'claro', visible: false }, undefined, 'oscuro'],
  ['a light design', { modo: 'claro', visible: true }, 'moderno', 'claro'],
  ['a dark design', { modo: 'oscuro', visible: true }, 'moderno', 'oscuro'],
])('a site with %s', (_, diseno, tema, modo) => {
  const company = { id: 'e1', name: 'Comal', contact: {}, branding: {} } as unknown as Empresa
  fijarEmpresaActual(company)
  const consultas = new QueryClient({ defaultOptions: { queries: { staleTime: Number.POSITIVE_INFINITY } } })
  consultas.setQueryData([CLAVE_CONTENIDO, 'e1'], {
    ...(diseno && {
      sitio: {
        tema: { id: 'moderno', modo: diseno.modo },
        secciones: [{ id: 'h', tipo: 'hero', visible: diseno.visible, datos: {} }],
      },
    }),
  })
  const wrapper = ({ children }: { children: ReactNode }) => (
    <QueryClientProvider client={consultas}>
      <ContextoEmpresa value={{ company } as ValorEmpresa}>{children}</ContextoEmpresa>
    </QueryClientProvider>
  )
  const { result, unmount } = renderHook(() => useTemaDelSitio(), { wrapper })
  const { dataset } = document.documentElement
  expect([dataset.sitioTema, dataset.sitioModo, result.current.oscuro]).toEqual([
    tema,
    modo,
    modo === 'oscuro',
  ])
  unmount()
  expect([dataset.sitioTema, dataset.sitioModo]).toEqual([undefined, undefined])
})
