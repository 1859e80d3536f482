// @vitest-environment happy-dom
import { act, cleanup, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { abrirPagina } from '@/core/pruebas/abrirPagina.tsx'
import { fingirBackend, fingirRed, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'

// Opening a channel gives back a closer that does nothing, so these tests run without live change
// notices.
vi.mock('@/core/cambios/abrirCanal.ts', () => ({ abrirCanal: () => () => {} }))

const sucursal = (id: string, cambios = {}) => ({
  id,
  name: id,
  timezone: null,
  is_active: true,
  lat: null,
  lng: null,
  company_id: 'e1',
  ...cambios,
})
const centro = sucursal('Centro')
/**
 * Centro has no time zone of its own, so the tests see the default there and a different zone
 * here.
 */
const tijuana = sucursal('Tijuana', { timezone: 'America/Tijuana' })
const backend = {
  health: () => ({}),
  resolve_company: () => ({ id: 'e1', slug: 'demo' }),
  profiles: () => [{ company_id: 'e1' }],
  user_roles: () => [{ role: 'admin' }],
  companies: () => [{ id: 'e1', slug: 'demo' }],
  branches: (): unknown => [centro, tijuana],
}

beforeEach(() => {
  fingirBackend(backend)
  fingirRed(true)
  guardarSesion(sesionDe('ana'))
})

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
  localStorage.clear()
})

function Cartel() {
  const { branches, currentBranch, setCurrentBranch, loading } = useBranch()
  if (loading) return null
  return (
    <>
      <h1>{currentBranch?.name ?? 'Ninguna'}</h1>
      <p>{zonaHorariaActiva()}</p>
      {branches.map(({ id }) => (
        <button key={id} type="button" onClick={() => setCurrentBranch(id)}>
          {id}
        </button>
      ))}
    </>
  )
}

const enSucursal = (name: string) => screen.findByRole('heading', { name })

test('changing the branch changes the time zone, and the device remembers it, off line too', async () => {
  abrirPagina('/pos/caja', <Cartel />)
  await enSucursal('Centro')
  screen.getByText('America/Mexico_City')
  act(() => screen.getByRole('button', { name: 'Tijuana' }).click())
  await enSucursal('Tijuana')
  screen.getByText('America/Tijuana')
  // This unmounts the page but leaves localStorage alone, so the next mount starts from what the
  // device has kept.
  cleanup()

  fingirRed(false)
  // No endpoint answers now, so both the list and the choice of Tijuana have to come from the
  // device.
  fingirBackend({})
  abrirPagina('/pos/caja', <Cartel />)
  await enSucursal('Tijuana')
  cleanup()

  // Tijuana is still the remembered branch but no longer in the list, so `elegirSucursal` finds no
  // match and falls back to the first one, Centro.
  fingirBackend({ ...backend, branches: () => [centro] })
  fingirRed(true)
  abrirPagina('/pos/caja', <Cartel />)
  await enSucursal('Centro')
})

test('a cashier works in the assigned branches that are open and belong to the restaurant', async () => {
  fingirBackend({
    ...backend,
    // Any role other than admin or co_admin is read through `user_branches` instead of the whole
    // restaurant's `branches`.
    user_roles: () => [{ role: 'cajero' }],
    // Of these four rows, one is closed, one is unreadable and one belongs to restaurant e2, which
    // leaves Tijuana.
    user_branches: () =>
      [sucursal('Cerrada', { is_active: false }), null, sucursal('Ajena', { company_id: 'e2' }), tijuana].map(
        (branch) => ({ branch }),
      ),
  })
  abrirPagina('/pos/caja', <Cartel />)
  await enSucursal('Tijuana')
  // `Cartel` draws one button per branch, so a single button shows that the others were dropped,
  // not merely left unchosen.
  expect(screen.getAllByRole('button')).toHaveLength(1)
})
