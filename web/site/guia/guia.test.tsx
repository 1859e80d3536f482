// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { MemoryRouter, Route, Routes } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PasoGuia } from '@/site/guia/Guia.ts'
import { guiaEnCurso } from '@/site/guia/guiaEnCurso.ts'
import { GUIAS, pasosDe } from '@/site/guia/guias.ts'
import { RecorridoGuia } from '@/site/guia/RecorridoGuia.tsx'
import { ubicarTarjetaGuia } from '@/site/guia/ubicarTarjetaGuia.ts'

/**
 * Taken by position, so a new order in GUIAS breaks the cases below.
 */
const [ORDENAR, DIRECCION] = GUIAS
const contexto = { carrito: 0, sesion: false }

beforeEach(() => {
  vi.useFakeTimers()
  // Nothing is laid out here: whatever is marked has a size.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(20, 40, 100, 50))
})
// The order matters: unmounting first lets the guide cancel its pending timers and frames while
// the fake clock is still in place.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

// With an empty cart the ordering guide loses its two checkout steps, 12 - 2 = 10. Without a cart
// or a session the address guide keeps just d-al-final and d-pin.
test.each([
  [ORDENAR, contexto, 10, 'fin'],
  [ORDENAR, { carrito: 2, sesion: false }, 12, 'fin'],
  [DIRECCION, contexto, 2, 'd-pin'],
  [DIRECCION, { carrito: 0, sesion: true }, 3, 'd-guardada'],
  [DIRECCION, { carrito: 1, sesion: true }, 4, 'd-guardada'],
])('a guide has the steps that the visitor can follow', (guia, quien, cuantos, ultimo) => {
  // A missing guide gives no steps, so the comparison fails instead of the call throwing.
  const pasos = guia ? pasosDe(guia, quien) : []
  expect([pasos.length, pasos.at(-1)?.id]).toEqual([cuantos, ultimo])
})

test('the card stands below what it explains, else above, else at the edge, and always in the window', () => {
  const ventana = { ancho: 390, alto: 844 }
  const junto = (top: number, height: number, left = 20) =>
    ubicarTarjetaGuia({ left, top, width: 40, height }, ventana)
  // Centred, left would be 20 + 20 - 170 = -130, which is raised to the margin of 12; top is 150 +
  // 16.
  expect(junto(100, 50)).toEqual({ left: 12, width: 340, top: 166 })
  // Only 94 pixels remain below, so the card goes above: 844 - 700 + 16 = 160. Left stops at 390 -
  // 340 - 12 = 38.
  expect(junto(700, 50, 340)).toEqual({ left: 38, width: 340, bottom: 160 })
  expect(junto(60, 700)).toEqual({ left: 12, width: 340, bottom: 16 })
  // The middle would be 90 - 95 = -5, so the top falls back to 16.
  expect(ubicarTarjetaGuia(null, { ancho: 320, alto: 180 })).toEqual({ left: 12, width: 296, top: 16 })
})

const titulo = () => screen.queryByRole('heading', { level: 2 })?.textContent
const pulsar = (nombre: string) => fireEvent.click(screen.getByRole('button', { name: nombre }))
/** In short stretches, because React draws only between them. */
async function pasar(ms: number) {
  for (let pasados = 0; pasados < ms; pasados += 50) await act(() => vi.advanceTimersByTimeAsync(50))
}

function recorrer(alCerrar = () => {}) {
  // The id doubles as the title, so the heading tells which step is showing.
  const paso = (id: string, mas: Partial<PasoGuia>) =>
    ({ id, titulo: id, texto: '', icono: () => null, ...mas }) as unknown as PasoGuia
  // Only platillo has an element on these pages. The optional steps must drop out, while nota must
  // end up with a card in the middle.
  const pasos = [
    paso('promos', { ruta: '/menu', objetivo: 'promos', opcional: true }),
    paso('platillo', { ruta: '/menu', objetivo: 'platillo' }),
    paso('proteina', { ruta: 'producto', objetivo: 'proteina', opcional: true }),
    paso('nota', { ruta: 'producto', objetivo: 'nota' }),
    paso('fin', {}),
  ]
  return render(
    <MemoryRouter>
      <Routes>
        <Route path="/" element={null} />
        <Route path="/menu" element={<i data-tour="platillo" data-href="/producto/taco" />} />
        <Route path="/producto/taco" element="El taco" />
      </Routes>
      <RecorridoGuia pasos={pasos} contexto={contexto} onCerrar={alCerrar} />
    </MemoryRouter>,
  )
}

test('a guide goes from page to page, passes over what a site does not have, and waits for the rest', async () => {
  const { unmount } = recorrer()
  expect(guiaEnCurso()).toBe(true)
  // An optional step is given up after 60 + 1,200 ms: at 1,000 nothing shows yet, and by 1,400
  // platillo has been found and four steps are left.
  await pasar(1_000)
  expect(titulo()).toBeUndefined()
  await pasar(400)
  expect(titulo()).toBe('platillo')
  screen.getByText('1/4')

  pulsar('Siguiente')
  await pasar(1_400)
  screen.getByText('El taco')
  expect(titulo()).toBeUndefined()
  // A required step waits 60 + 4,000 ms before its card shows without an element.
  await pasar(4_100)
  expect(titulo()).toBe('nota')
  pulsar('Anterior')
  await pasar(200)
  expect(titulo()).toBe('platillo')
  unmount()
  expect(guiaEnCurso()).toBe(false)
})

test('the keys lead through a guide and out of it', async () => {
  const cerrar = vi.fn()
  recorrer(cerrar)
  await pasar(1_400)
  fireEvent.keyDown(document.body, { key: 'ArrowRight', altKey: true })
  expect(titulo()).toBe('platillo')
  // Two presses without a pause leave proteina before its search ends, so 4,200 ms are enough for
  // the wait of nota alone.
  for (const _ of ['proteina', 'fin']) fireEvent.keyDown(document.body, { key: 'ArrowRight' })
  await pasar(4_200)
  expect(titulo()).toBe('nota')
  fireEvent.keyDown(document.body, { key: 'Escape' })
  expect(cerrar).toHaveBeenCalledOnce()
})
