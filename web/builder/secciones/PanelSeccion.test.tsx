// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react'
import { useEffect, useState } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { aplicarCambio, type HistorialSitio, historialInicial } from '@/builder/documento/historialSitio.ts'
import { nuevaSeccion } from '@/builder/documento/listaSecciones.ts'
import { temaPorOmision } from '@/builder/documento/plantillaInicial.ts'
import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import { subirFotoSitio } from '@/builder/fotos/fotosSitio.ts'
import { PanelSeccion } from '@/builder/secciones/PanelSeccion.tsx'
import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'
import { Button } from '@/ui/Button.tsx'

// The upload is replaced, so no test reaches the network. The bare mock returns undefined;
// `elegirFoto` gives it a promise for the next call.
vi.mock('@/builder/fotos/fotosSitio.ts', () => ({ subirFotoSitio: vi.fn() }))
vi.mock('@/ui/avisos.tsx', () => ({ avisar: { exito: vi.fn(), error: vi.fn() } }))
// Takes the drawn page away after each test; otherwise the queries on `screen` would also find the
// fields of earlier ones.
afterEach(cleanup)

interface PaginaProps {
  readonly inicial: HistorialSitio
  readonly alDibujar: (historial: HistorialSitio) => void
}

/** The panel of a page's only section, which can be left and opened again. */
function Pagina({ inicial, alDibujar }: PaginaProps) {
  const [historial, setHistorial] = useState(inicial)
  const [abierta, setAbierta] = useState(true)
  // Hands each new history to the test, which has no other way to see the state held in here.
  useEffect(() => alDibujar(historial), [alDibujar, historial])
  // Closing the panel unmounts it, while the history lives on in this component. A photo that
  // arrives in between therefore still has somewhere to go.
  const seccion = abierta && historial.presente.secciones[0]
  if (!seccion) return <Button onClick={() => setAbierta(true)}>Abrir</Button>
  return (
    <PanelSeccion
      seccion={seccion}
      companyId="e1"
      cambiar={(edicion, clave) => setHistorial((actual) => aplicarCambio(actual, edicion, clave))}
      onCerrar={() => setAbierta(false)}
    />
  )
}

/** Gives what the page holds of its section, and how many steps lead back. */
function abrir(tipo: TipoSeccion, cambio: Partial<SeccionSitio> = {}) {
  // `cambio` is laid over the whole section: `datos` given there replace the initial ones and are
  // not merged with them.
  const seccion = { ...nuevaSeccion(tipo, 'Casa Luz', []), ...cambio }
  let historial = historialInicial({ tema: temaPorOmision(), secciones: [seccion] })
  const alDibujar = (nuevo: HistorialSitio) => {
    historial = nuevo
  }
  render(<Pagina inicial={historial} alDibujar={alDibujar} />)
  // Functions and not values, because `historial` is assigned anew after each change.
  return { actual: () => historial.presente.secciones[0], pasos: () => historial.pasado.length }
}

const escribir = (nombre: string, value: string) =>
  fireEvent.change(screen.getByRole('textbox', { name: nombre }), { target: { value } })
const tocar = (papel: string, name: string) => fireEvent.click(screen.getByRole(papel, { name }))
/** Chooses a photo whose upload ends when told. */
function elegirFoto(campo: string) {
  const subida = Promise.withResolvers<string>()
  vi.mocked(subirFotoSitio).mockReturnValueOnce(subida.promise)
  // The label can belong to more than one element, and only the input takes files.
  const selector = screen.getAllByLabelText(campo).find((uno) => uno.matches('input'))
  if (selector) fireEvent.change(selector, { target: { files: [new File(['x'], 'a.jpg')] } })
  // Ends the upload inside `act`, so that the state it changes is drawn before the test goes on.
  return (url: string) => act(async () => subida.resolve(url))
}

// The title is typed while the upload runs, the panel is closed and opened, and the subtitle is
// typed in the new panel. The photo comes last, through the callback of the panel that is gone,
// and must overwrite neither text.
test('a photo that arrives late changes nothing but itself, wherever one is by then', async () => {
  const { actual } = abrir('hero')
  const llegar = elegirFoto('Foto de la portada')
  escribir('Título', 'Tacos')
  tocar('button', 'Volver al estilo general')
  tocar('button', 'Abrir')
  escribir('Subtítulo', 'De barrio')
  await llegar('/a-2400.webp')
  expect(actual()?.datos).toMatchObject({
    titulo: 'Tacos',
    subtitulo: 'De barrio',
    imagen_url: '/a-2400.webp',
  })
})

// With photo 1 removed, `/2.jpg` moves up and is the one described as "foto 1". The late photo has
// to join that list, not the two photos there were when it was chosen.
test('a gallery takes a late photo as it is then', async () => {
  const foto = (n: number) => ({ url: `/${n}.jpg`, alt: `${n}` })
  const { actual } = abrir('galeria', { datos: { imagenes: [foto(1), foto(2)] } })
  const llegar = elegirFoto('Foto de la galería')
  tocar('button', 'Quitar foto 1')
  escribir('Descripción de la foto 1', 'Mole')
  await llegar('/3.jpg')
  expect(actual()?.datos.imagenes).toEqual([
    { url: '/2.jpg', alt: 'Mole' },
    { url: '/3.jpg', alt: '' },
  ])
})

// Three changes make two steps: "M" and "Me" share the key of the title, and the text has its own.
// The button's text is not offered, as no destination has been chosen.
test('typing in one field is one step back, and the next field another', () => {
  const { pasos } = abrir('texto')
  escribir('Título', 'M')
  escribir('Título', 'Me')
  escribir('Texto (deja una línea vacía entre párrafos)', 'x')
  expect(pasos()).toBe(2)
  expect(screen.queryByRole('textbox', { name: 'Texto del botón (opcional)' })).toBeNull()
})

// Going back to "Del estilo" drops `fondo` but keeps `fondo_color`, so choosing "Color" again
// needs no second pick. A layer colour brings an opacity of 40 with it.
test('a background that is left for another one comes back as it was', () => {
  const { actual } = abrir('faq')
  fireEvent.mouseDown(screen.getByRole('tab', { name: 'Diseño' }), { button: 0 })
  tocar('radio', 'Color')
  tocar('button', 'Fondo #14532d')
  tocar('radio', 'Del estilo')
  expect(actual()?.estilo).toEqual({ fondo_color: '#14532d' })
  tocar('radio', 'Color')
  expect(actual()?.estilo).toEqual({ fondo: 'color', fondo_color: '#14532d' })
  tocar('button', 'Capa de color #ffffff')
  expect(actual()?.estilo).toMatchObject({ capa_color: '#ffffff', capa_opacidad: 40 })
})
