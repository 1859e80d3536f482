// @vitest-environment happy-dom
import { cleanup, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { abrirPagina } from '@/core/pruebas/abrirPagina.tsx'
import { fingirBackend, fingirRed, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { useSucursalCocina } from '@/kitchen/pantalla/useSucursalCocina.ts'

// Replaces the opening of a channel with a stub whose closing function does nothing.
vi.mock('@/core/cambios/abrirCanal.ts', () => ({ abrirCanal: () => () => {} }))

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
  localStorage.clear()
})

function Pantalla() {
  const { branchId, liga } = useSucursalCocina()
  return <p>{`${branchId} ${liga}`}</p>
}

test('a kitchen’s link never opens another branch, and outlives a new identifier where it was open', async () => {
  const centro = { id: 'c', name: 'Centro', slug: 'centro', is_active: true, company_id: 'e1' }
  let norte = { id: 'n', name: 'Norte', slug: 'norte', is_active: true, company_id: 'e1' }
  fingirBackend({
    health: () => ({}),
    resolve_company: () => ({ id: 'e1', slug: 'demo' }),
    profiles: () => [{ company_id: 'e1' }],
    user_roles: () => [{ role: 'admin' }],
    companies: () => [{ id: 'e1', slug: 'demo' }],
    branches: ({ url: { searchParams } }) => {
      // Answers like the backend's filter: a query for slug "norte" arrives as "eq.norte", which
      // is why the comparison below adds the prefix. Without a filter both branches are returned.
      const [columna, valor] = searchParams.has('slug')
        ? (['slug', searchParams.get('slug')] as const)
        : (['id', searchParams.get('id')] as const)
      return valor ? [centro, norte].filter((una) => `eq.${una[columna]}` === valor) : [centro, norte]
    },
  })
  fingirRed(true)
  guardarSesion(sesionDe('ana'))
  const abrir = (branch: string) => {
    // Removes the previous page first, so that its text cannot satisfy the next search.
    cleanup()
    abrirPagina(`/pos/cocina?pantalla=1&branch=${branch}`, <Pantalla />)
  }
  abrir('norte')
  await screen.findByText('n sirve')
  // Only the short name changes. The second opening of "norte" can therefore succeed only through
  // the id remembered from the first.
  norte = { ...norte, slug: 'plaza' }
  abrir('norte')
  await screen.findByText('n sirve')
  // No branch has this name and none was remembered for it, so the answer must be null, not the
  // person's own branch.
  abrir('sur')
  expect(await screen.findByText('null terminada')).toBeTruthy()
})
