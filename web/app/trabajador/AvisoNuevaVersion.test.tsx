// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { AvisoNuevaVersion } from '@/app/trabajador/AvisoNuevaVersion.tsx'
import { usePreguntarAlSalir } from '@/ui/usePreguntarAlSalir.ts'

/**
 * Builds a new Response for every fetch, because leerPublicada reads the body to its end and a
 * body can be read only once.
 */
const publicar = (script: string) =>
  vi.stubGlobal(
    'fetch',
    vi.fn(async () => new Response(`<script type="module" src="${script}"></script>`)),
  )
/**
 * The focus event starts a check; the async act lets its fetch and the state change finish before
 * the test looks at the screen.
 */
const enfocar = () => act(async () => void window.dispatchEvent(new Event('focus')))

afterEach(() => {
  cleanup()
  vi.unstubAllGlobals()
  document.head.innerHTML = ''
})

test('a tab that comes back to the front says that there is a new version', async () => {
  // Must stand before the render: the component reads its own build from the document's HTML once,
  // when it mounts, and checks nothing if no script name is found.
  document.head.innerHTML = '<meta name="entrada" content="/assets/index-Vieja_1.js">'
  render(<AvisoNuevaVersion />)
  publicar('/assets/index-Vieja_1.js')
  await enfocar()
  expect(screen.queryByRole('status')).toBeNull()
  // What answers in place of the page, for example a hotel's sign-in, is no version.
  publicar('/portal.js')
  // The name does not fit /assets/index-….js, so leerPublicada gives null and the check ends
  // there.
  await enfocar()
  expect(screen.queryByRole('status')).toBeNull()
  publicar('/assets/index-Nueva-2.js')
  await enfocar()
  expect(screen.getByRole('status').textContent).toBe('Nueva versión disponibleRecargar')
  fireEvent.click(screen.getByRole('button', { name: 'Cerrar aviso' }))
  // The new build is still known, but the notice was put off for an hour, so another check does
  // not bring it back.
  await enfocar()
  expect(screen.queryByRole('status')).toBeNull()
})

test('a ticket that was not sent yet is asked for before the new version takes it along', async () => {
  document.head.innerHTML = '<meta name="entrada" content="/assets/index-Vieja_1.js">'
  const recargar = vi.spyOn(window.location, 'reload').mockImplementation(() => {})
  const seguro = vi.fn(async () => false)
  renderHook(() => usePreguntarAlSalir(true, seguro))
  render(<AvisoNuevaVersion />)
  publicar('/assets/index-Nueva-2.js')
  await enfocar()
  const pulsar = () => act(async () => void fireEvent.click(screen.getByRole('button', { name: 'Recargar' })))
  await pulsar()
  expect([seguro.mock.calls.length, recargar.mock.calls.length]).toEqual([1, 0])
  seguro.mockResolvedValue(true)
  await pulsar()
  // The click does not wait for aplicarNuevaVersion, so the reload may come a little later.
  await vi.waitFor(() => expect(recargar).toHaveBeenCalledOnce())
})
