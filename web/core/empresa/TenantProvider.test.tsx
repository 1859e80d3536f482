// @vitest-environment happy-dom
import { cleanup, screen } from '@testing-library/react'
import { Link } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { abrirPagina } from '@/core/pruebas/abrirPagina.tsx'
import { fingirBackend, fingirRed, guardarSesion, sesionDe } from '@/core/pruebas/backendFingido.ts'

// Replaces the channel for live changes with one that does nothing, so what the tests see change
// comes from the page's own requests.
vi.mock('@/core/cambios/abrirCanal.ts', () => ({ abrirCanal: () => () => {} }))

/**
 * The two ids differ so that a test can tell which restaurant is in force, the staff member's or
 * the host's.
 */
const demo = { id: 'e1', slug: 'demo', name: 'Demo' }
const otro = { id: 'e2', slug: 'otro', name: 'El Otro' }
/** Ana works at Demo; the page's host is El Otro's. */
const backend = {
  health: () => ({}),
  resolve_company: () => otro,
  profiles: () => [{ company_id: 'e1', full_name: 'Ana' }],
  user_roles: () => [{ role: 'cajero' }],
  companies: () => [demo],
  user_branches: () => [],
}

beforeEach(() => {
  fingirBackend(backend)
  fingirRed(true)
})

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
  localStorage.clear()
})

/**
 * Shows the restaurant from the hook next to the id from idEmpresaActual, so a test notices if the
 * two disagree. The link changes the path within the same mounted page.
 */
function Letrero() {
  const { company } = useTenant()
  return (
    <>
      <h1>{company?.name ?? 'Nadie'}</h1>
      <p>{idEmpresaActual()}</p>
      <Link to="/menu">Menú</Link>
    </>
  )
}

// The session belongs to Demo while the host resolves to El Otro. Leaving /pos through the link
// must switch both the name and the id from e1 to e2.
test("under /pos the staff are at home on every host; the host's own pages stay the host's", async () => {
  guardarSesion(sesionDe('ana'))
  abrirPagina('/pos/caja', <Letrero />)
  await screen.findByRole('heading', { name: 'Demo' })
  screen.getByText('e1')
  screen.getByRole('link').click()
  await screen.findByRole('heading', { name: 'El Otro' })
  screen.getByText('e2')
})

test('a till that stays open hears of the marks that its tickets carry', async () => {
  // Only intervals are faked; promises and setTimeout keep running, so the page can still load.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  guardarSesion(sesionDe('ana'))
  abrirPagina('/pos/caja', <Letrero />)
  await screen.findByRole('heading', { name: 'Demo' })
  // The new name is in place before the clock moves, so the refresh that falls due within five
  // minutes finds it.
  fingirBackend({ ...backend, companies: () => [{ ...demo, name: 'Demo y Familia' }] })
  vi.advanceTimersByTime(5 * 60_000)
  vi.useRealTimers()
  await screen.findByRole('heading', { name: 'Demo y Familia' })
})

// The host would resolve to El Otro, but under /pos the page must show no restaurant rather than
// that one.
test("another restaurant's record never stands in for one that cannot be read", async () => {
  guardarSesion(sesionDe('ana'))
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  fingirBackend({ ...backend, companies: () => Response.json({ code: 'XX000' }, { status: 500 }) })
  abrirPagina('/pos/caja', <Letrero />)
  await screen.findByRole('heading', { name: 'Nadie' })
})

test('a guest whose network fails is told so, and sees the restaurant as soon as it is back', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  // With no answers at all, not even for health, the guest gets the message about the connection
  // and not the one about an unknown restaurant.
  fingirBackend({})
  abrirPagina('/', <Letrero />)
  await screen.findByRole('heading', { name: 'Sin conexión' })
  fingirBackend(backend)
  fingirRed(true)
  await screen.findByRole('heading', { name: 'El Otro' })

  // Once there, it stays through the next failure.
  fingirRed(false)
  // Health answers again but the restaurant can no longer be resolved, so a page that dropped what
  // it had would lose its heading.
  fingirBackend({ health: () => ({}) })
  fingirRed(true)
  // The heading is already there, so waiting for it would prove nothing. The pause gives a wrong
  // change time to show before the check.
  await new Promise((listo) => setTimeout(listo, 50))
  screen.getByRole('heading', { name: 'El Otro' })
})

// Both statuses are failures to answer, unlike the null in the next test, which is an answer:
// nobody has this address.
test.each([500, 429])('a passing %i does not make a restaurant unknown', async (status) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  fingirBackend({ ...backend, resolve_company: () => Response.json({ message: 'ahora no' }, { status }) })
  abrirPagina('/', <Letrero />)
  await screen.findByRole('heading', { name: 'Sin conexión' })
  // The page shows a moment before it sets its clock.
  await vi.waitFor(() => expect(vi.getTimerCount()).toBeGreaterThan(0))
  // The backend recovers first, then five seconds pass on the faked clock, enough for the page's
  // own retry.
  fingirBackend(backend)
  vi.advanceTimersByTime(5_000)
  vi.useRealTimers()
  await screen.findByRole('heading', { name: 'El Otro' })
})

test('an address that belongs to nobody says so, yet lets staff sign in', async () => {
  fingirBackend({ ...backend, resolve_company: () => null })
  abrirPagina('/', <Letrero />)
  await screen.findByRole('heading', { name: 'Restaurante no encontrado' })
  cleanup()
  // No session is stored here. Under /pos the page's content is drawn even without a restaurant,
  // where the start page shows the notice instead.
  abrirPagina('/pos', <Letrero />)
  screen.getByRole('heading', { name: 'Nadie' })
})

// The first visit, with network, leaves the permit in localStorage; the later ones have to live on
// it. cleanup between them removes the mounted page but leaves the storage.
test('without network the permit lends its restaurant to its own host alone', async () => {
  guardarSesion(sesionDe('ana'))
  fingirBackend({ ...backend, resolve_company: () => demo })
  abrirPagina('/pos/caja', <Letrero />)
  await screen.findByRole('heading', { name: 'Demo' })
  cleanup()

  fingirRed(false)
  // Keeps the names of what is requested from here on, so the end can show that nothing but health
  // was asked for without network.
  const pedidas = fingirBackend({})
  abrirPagina('/', <Letrero />)
  await screen.findByRole('heading', { name: 'Demo' })
  cleanup()

  const permiso = JSON.parse(localStorage.getItem('tavrix-permiso-sin-conexion') ?? '')
  expect(permiso).toMatchObject({ host: window.location.host, company: demo })
  // Only the host in the permit is changed. Under /pos the staff still see Demo, since there the
  // restaurant does not depend on the host.
  localStorage.setItem('tavrix-permiso-sin-conexion', JSON.stringify({ ...permiso, host: 'otro.tavrix.mx' }))
  abrirPagina('/pos/caja', <Letrero />)
  await screen.findByRole('heading', { name: 'Demo' })
  // Whether the line is back may be asked at any time, and is on a busy machine.
  expect(pedidas.filter((pedida) => pedida !== 'health')).toEqual([])
})
