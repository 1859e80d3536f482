// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { fingirBackend } from '@/core/pruebas/backendFingido.ts'

// Clears the page and undoes the stubs of the environment and of globals, so nothing set up here
// reaches another test.
afterEach(() => {
  cleanup()
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

/**
 * It already has coordinates, so the dialog opens with a pin and the test does not have to place
 * one.
 */
const CENTRO = { id: 'centro', name: 'Centro', lat: 19.4, lng: -99.1, delivery_zone: null }

test('a zone is stored as it was drawn, and not before it is closed', async () => {
  // Set before the import below, so that a module reading it while loading sees it too.
  vi.stubEnv('VITE_MAPA_TESELAS', '/{z}/{x}/{y}.png')
  const { DialogoZonaReparto } = await import('@/admin/sucursales/DialogoZonaReparto.tsx')
  const enviadas: { delivery_zone: { lat: number; lng: number }[] | null }[] = []
  fingirBackend({
    branches: ({ cuerpo }) => {
      enviadas.push(cuerpo as (typeof enviadas)[number])
      return { id: 'centro' }
    },
  })
  const dialogo = (delivery_zone: unknown = null) => (
    <DialogoZonaReparto
      sucursal={{ ...CENTRO, delivery_zone } as SucursalGuardada}
      onGuardado={() => {}}
      onCerrar={() => {}}
    />
  )
  const datos = new QueryClient()
  const { rerender } = render(dialogo(), {
    wrapper: ({ children }) => <QueryClientProvider client={datos}>{children}</QueryClientProvider>,
  })
  const boton = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })
  // The button is disabled until the map reports that it is ready.
  await waitFor(() => expect(boton('Dibujar zona').disabled).toBe(false))
  const mapa = document.querySelector('.leaflet-container') as HTMLElement

  fireEvent.click(boton('Dibujar zona'))
  fireEvent.click(mapa, { clientX: 10, clientY: 10 })
  fireEvent.click(mapa, { clientX: 90, clientY: 10 })
  // Two corners enclose no area: three are the least that the editor accepts.
  expect(boton('Listo (2)').disabled).toBe(true)
  fireEvent.click(mapa, { clientX: 50, clientY: 80 })
  expect(boton('Guardar zona').disabled).toBe(true)
  fireEvent.click(boton('Listo (3)'))
  fireEvent.click(boton('Guardar zona'))
  await waitFor(() => expect(enviadas).toHaveLength(1))
  const [a, b, c, ...mas] = enviadas[0]?.delivery_zone ?? []
  expect(mas).toEqual([])
  // Screen y grows downwards while latitude grows upwards: b, at x 90, lies east of a at x 10, and
  // c, at y 80, lies south of a at y 10.
  expect([b && a && b.lng > a.lng, c && a && c.lat < a.lat]).toEqual([true, true])
  // Nobody has moved the branch here.
  expect(enviadas[0]).not.toHaveProperty('lat')

  rerender(dialogo(enviadas[0]?.delivery_zone))
  await waitFor(() => expect(boton('Volver a dibujar').disabled).toBe(false))
  fireEvent.click(boton('Volver a dibujar'))
  const cancelar = screen.getAllByRole('button', { name: 'Cancelar' })[0] as HTMLElement
  fireEvent.click(cancelar)
  await waitFor(() => expect(boton('Guardar zona').disabled).toBe(false))
  fireEvent.click(boton('Guardar zona'))
  // Starting to draw clears the zone at once, and cancelling does not bring it back, so the second
  // save sends null.
  await waitFor(() => expect(enviadas[1]?.delivery_zone).toBeNull())
})
