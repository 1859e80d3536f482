// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { Punto } from '@/core/empresa/sucursalActual.ts'
import { circulo, distanciaKm, kmDeCirculo } from '@/core/mapa/circulo.ts'
import type { ContenidoDeMapa, VistaDeMapa } from '@/core/mapa/datosDeMapa.ts'

// The address of the pictures is read once, when its module loads. Without dropping the modules, a
// test would go on with the address that an earlier one had set.
afterEach(() => {
  cleanup()
  vi.unstubAllEnvs()
  vi.resetModules()
})

const CENTRO = { lat: 19.4, lng: -99.1 }
/**
 * A square around CENTRO, 0.01 degrees to each side, clockwise from its north-western corner.
 */
const ZONA = [
  { lat: 19.41, lng: -99.11 },
  { lat: 19.41, lng: -99.09 },
  { lat: 19.39, lng: -99.09 },
  { lat: 19.39, lng: -99.11 },
]

/**
 * The address is set before the map is imported, which is why the import is a dynamic one. Returns
 * once the first state has been reported.
 */
async function abrir(teselas: string, contenido: ContenidoDeMapa = {}) {
  vi.stubEnv('VITE_MAPA_TESELAS', teselas)
  const { Mapa } = await import('@/core/mapa/Mapa.tsx')
  const onEstado = vi.fn()
  const conVista = (vista: VistaDeMapa, mas = contenido) => (
    <Mapa aria-label="Zona" vista={vista} onEstado={onEstado} {...mas} />
  )
  const { rerender } = render(conVista({ puntos: [CENTRO], zoom: 13 }))
  await waitFor(() => expect(onEstado).toHaveBeenCalledOnce())
  // The content given to `cambiar` replaces the first one and is not merged with it. The component
  // stays mounted, so the same map receives the change.
  return { onEstado, cambiar: (vista: VistaDeMapa, mas: ContenidoDeMapa) => rerender(conVista(vista, mas)) }
}

test('without pictures of streets a place is shown on a plain ground all the same', async () => {
  const onToque = vi.fn<(lugar: Punto) => void>()
  const { onEstado } = await abrir('', { onToque })
  expect(onEstado).toHaveBeenCalledWith('listo')
  // The click is repeated until the handler has been called, so the test does not depend on when
  // the map begins to listen.
  await waitFor(() => {
    fireEvent.click(document.querySelector('.leaflet-container') as HTMLElement, { clientX: 9, clientY: 9 })
    expect(onToque).toHaveBeenCalled()
  })
})

test('a zone within a distance is known again by it, and not once it was drawn otherwise', () => {
  const zona = circulo(CENTRO, 2.5)
  // In hundredths of a kilometre, each corner has to lie 250 from the centre.
  expect(zona.map((esquina) => Math.round(distanciaKm(CENTRO, esquina) * 100))).toEqual(zona.map(() => 250))
  expect(kmDeCirculo(zona, CENTRO)).toBe(2.5)
  // A centre 0.01 degrees further north is off by about 1.1 km, far more than the tolerance of ten
  // metres.
  expect(kmDeCirculo(zona, { ...CENTRO, lat: 19.41 })).toBeNull()
  // Corner 9 of 36 is a quarter turn along, the easternmost one. Moved to the centre, it leaves
  // the count right and the shape wrong.
  expect(kmDeCirculo(zona.with(9, CENTRO), CENTRO)).toBeNull()
  expect(kmDeCirculo(ZONA, CENTRO)).toBeNull()
})

test("an area's corners are moved and removed by keyboard too, down to a triangle", async () => {
  const onZona = vi.fn<(zona: Punto[]) => void>()
  await abrir('/{z}/{x}/{y}.png', { zona: ZONA, onZona })
  // Titles count from one, so this is the corner at index 1.
  fireEvent.keyDown(await screen.findByTitle('Esquina 2'), { key: 'ArrowUp' })
  const [movida = []] = onZona.mock.lastCall ?? []
  expect(movida[1]?.lat).toBeGreaterThan(19.41)
  expect(movida.filter((_, lugar) => lugar !== 1)).toEqual(ZONA.filter((_, lugar) => lugar !== 1))
  fireEvent.keyDown(screen.getByTitle('Esquina 2'), { key: 'Delete' })
  expect(onZona).toHaveBeenLastCalledWith([ZONA[0], ZONA[2], ZONA[3]])
  // The handle that had the focus is gone; the corner that moved up to its index has taken over
  // both title and focus.
  expect(document.activeElement).toBe(screen.getByTitle('Esquina 2'))
  // Only a triangle is left, so this press reports nothing: the two calls are the arrow key and
  // the first removal.
  fireEvent.keyDown(screen.getByTitle('Esquina 2'), { key: 'Delete' })
  expect(onZona).toHaveBeenCalledTimes(2)
})

test('a pin tells where it was moved to, and the map stays where it is', async () => {
  const onMover = vi.fn<(lugar: Punto) => void>()
  const pin = (lugar: Punto) => ({ marcas: [{ id: 'casa', lugar, titulo: 'Tu dirección', onMover }] })
  const { cambiar } = await abrir('/{z}/{x}/{y}.png', pin(CENTRO))
  const marca = await screen.findByTitle('Tu dirección')
  // The map is centred on the pin here, so this is the offset of a marker in the middle.
  const enMedio = marca.style.left
  fireEvent.keyDown(marca, { key: 'ArrowRight' })
  const [movido = CENTRO] = onMover.mock.lastCall ?? []
  expect(movido.lng).toBeGreaterThan(CENTRO.lng)
  // The moved place comes back as the view's single point. Had the map followed it, the pin would
  // be in the middle again.
  cambiar({ puntos: [movido], zoom: 13 }, pin(movido))
  expect(marca.style.left).not.toBe(enMedio)
  // A place that comes from elsewhere, as from a search, is gone to.
  cambiar({ puntos: [ZONA[0] ?? CENTRO], zoom: 13 }, pin(ZONA[0] ?? CENTRO))
  expect(marca.style.left).toBe(enMedio)
})
