// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  CLAVE_SESION,
  fingirBackend,
  fingirRed,
  guardarSesion,
  sesionDe,
} from '@/core/pruebas/backendFingido.ts'

/**
 * Undefined when no session is stored: the text 'null' parses to null, and `?.` stops there.
 */
const quienEsta = () => JSON.parse(localStorage.getItem(CLAVE_SESION) ?? 'null')?.user.id
const pagina = () => screen.findByText('la caja')

beforeEach(() => {
  // Makes the next `import()` run the modules afresh, as loading a page does; what they keep in
  // memory would otherwise pass from one opening to the next.
  vi.resetModules()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  fingirRed(true)
  guardarSesion(sesionDe('cajero'))
})
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
  localStorage.clear()
})

/** Opens the page by a link with the keys of `quien`, as a new tab does. */
async function llegar({ quien = 'ajeno', rechazo = '', busqueda = '' }) {
  const { access_token, refresh_token, user } = sesionDe(quien)
  // Returns the list of requests made, by name, which the tests look through afterwards. With
  // `rechazo`, asking for the user answers 403 and that code.
  const pedidas = fingirBackend({
    health: () => ({}),
    logout: () => new Response(null, { status: 204 }),
    user: () => (rechazo ? Response.json({ code: rechazo }, { status: 403 }) : user),
  })
  const marcas = new URLSearchParams({
    access_token,
    refresh_token,
    expires_in: '3600',
    token_type: 'bearer',
  })
  await abrirPagina(`/pos/caja${busqueda}#${marcas}`)
  return pedidas
}

async function abrirPagina(direccion: string) {
  // The address has to be in place before the import, because the keys are expected to be gone
  // from it once the modules have run, before anything is rendered.
  history.replaceState(null, '', direccion)
  const { PuertaDeEnlaces } = await import('@/app/PuertaDeEnlaces.tsx')
  expect(location.href).not.toContain('token')
  await act(async () => {
    render(
      <PuertaDeEnlaces>
        <p>la caja</p>
      </PuertaDeEnlaces>,
    )
  })
}

test('a link is used up by whoever asked for it here, or says that it is his', async () => {
  const pedidas = fingirBackend({
    health: () => ({}),
    verify: () => sesionDe('ana'),
    user: () => sesionDe('ana').user,
  })
  const direccion = '/pos/caja#token_hash=uno&type=signup&email=ana@demo.test'
  await abrirPagina(direccion)
  expect(location.href).not.toContain('token')
  const entrar = await screen.findByRole('button', { name: 'Entrar' })
  // Showing the question must not spend the link; only the press does.
  expect(pedidas).not.toContain('verify')
  fireEvent.click(entrar)
  await pagina()
  expect(quienEsta()).toBe('ana')

  cleanup()
  // Same link again with the cashier signed in, but `localStorage` is not emptied. This time no
  // button is pressed and Ana gets in, which makes two 'verify' in all.
  vi.resetModules()
  guardarSesion(sesionDe('cajero'))
  await abrirPagina(direccion)
  await pagina()
  expect([quienEsta(), pedidas.filter((una) => una === 'verify').length]).toEqual(['ana', 2])

  // Whoever has a session open has not agreed yet that somebody else takes the account.
  cleanup()
  vi.resetModules()
  // Forgets what the earlier rounds left on the device, so that the question is asked again.
  localStorage.clear()
  guardarSesion(sesionDe('ana'))
  await abrirPagina(direccion.replace('signup', 'email_change'))
  fireEvent.click(await screen.findByRole('button', { name: 'No fui yo' }))
  await pagina()
  // Still the two from before: saying no has sent nothing.
  expect(pedidas.filter((una) => una === 'verify')).toHaveLength(2)
})

test('a stranger’s link signs nobody out, and says whose account it opens', async () => {
  const pedidas = await llegar({ busqueda: '?error=x' })
  await screen.findByText('ajeno@demo.test')
  screen.getByText('cajero@demo.test')
  // While the question stands, the page is held back and the cashier's session is untouched.
  expect([screen.queryByText('la caja'), quienEsta()]).toEqual([null, 'cajero'])
  fireEvent.click(screen.getByRole('button', { name: 'Seguir como estaba' }))
  await pagina()
  // Declining ends in a 'logout' request, yet the cashier's stored session must survive it.
  expect([quienEsta(), pedidas.at(-1)]).toEqual(['cajero', 'logout'])
})

test('keys that open nothing any more leave the till as it was', async () => {
  await llegar({ rechazo: 'session_not_found' })
  await pagina()
  expect(quienEsta()).toBe('cajero')
})

test('a link that was asked for here signs in at once; another one when the person says so', async () => {
  const { esperarEnlace } = await import('@/core/sesion/enlace/enlacesPedidos.ts')
  esperarEnlace(' Ana@demo.test')
  await llegar({ quien: 'ana' })
  await pagina()
  expect(quienEsta()).toBe('ana')

  cleanup()
  vi.resetModules()
  // Nobody asked for Beto's link here, so it waits for the button.
  await llegar({ quien: 'beto' })
  fireEvent.click(await screen.findByRole('button', { name: 'Entrar' }))
  await pagina()
  expect(quienEsta()).toBe('beto')
})
