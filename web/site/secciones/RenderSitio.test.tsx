// @vitest-environment happy-dom
import { QueryClient, QueryClientProvider } from '@tanstack/react-query'
import { cleanup, createEvent, fireEvent, render, screen, within } from '@testing-library/react'
import type { ReactNode } from 'react'
import { MemoryRouter } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { fijarEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { ContextoEmpresa, type ValorEmpresa } from '@/core/empresa/useTenant.ts'
import type { ContenidoEmpresa } from '@/core/sitio/ContenidoEmpresa.ts'
import { CLAVE_CONTENIDO } from '@/core/sitio/useContenidoEmpresa.ts'
import { RenderSitio } from '@/site/secciones/RenderSitio.tsx'
import { VistaSitio } from '@/site/secciones/VistaSitio.tsx'

// There is no network here to fetch them by.
vi.mock('@/core/tema/cargarFuentes.ts')

// The current company lives outside React, so unmounting does not clear it; without the reset it
// would reach the next test.
afterEach(() => {
  cleanup()
  fijarEmpresaActual(null)
  vi.restoreAllMocks()
})

/**
 * Holds just enough of a company for these tests, hence the cast. Its id has to match the one in
 * the query key that `mostrar` fills.
 */
const EMPRESA = { company: { id: 'e1', name: 'Comal' }, branding: {}, contact: {} } as unknown as ValorEmpresa

/**
 * Reads `consultas` when it renders, not when it is declared, so each test gets the client that
 * `beforeEach` has just made.
 */
function Pagina({ children }: { readonly children: ReactNode }) {
  return (
    <MemoryRouter>
      <QueryClientProvider client={consultas}>
        <ContextoEmpresa value={EMPRESA}>{children}</ContextoEmpresa>
      </QueryClientProvider>
    </MemoryRouter>
  )
}

let consultas: QueryClient
// A new client for each test: contents cached by one would otherwise answer the next.
beforeEach(() => {
  consultas = new QueryClient()
})

function mostrar(secciones: readonly object[], contenido: ContenidoEmpresa = {}, preview = false) {
  // Filled before the render, so that a component asking under this key finds the content without
  // a request.
  consultas.setQueryData([CLAVE_CONTENIDO, 'e1'], contenido)
  return render(<RenderSitio sitio={{ secciones }} contenido={contenido} preview={preview} />, {
    wrapper: Pagina,
  }).container
}

test('a section that cannot be drawn is left out, and the page stands', () => {
  // React itself reports a caught render error through `console.error`; muted to keep the output
  // readable.
  vi.spyOn(console, 'error').mockReturnValue()
  const aviso = vi.spyOn(console, 'warn').mockReturnValue()
  // A getter throws when the title is read, not when the object is built, so the failure comes
  // while the page is being drawn.
  const rota = {
    get titulo(): string {
      throw new Error('rota')
    },
  }
  mostrar([
    { id: 'mala', tipo: 'texto', datos: rota },
    { id: 'buena', tipo: 'cta_final', datos: { titulo: 'Nuestra casa', cta: 'pedir' } },
  ])
  // `getByRole` fails on more than one match, so this also proves that the broken section left no
  // heading behind.
  expect(screen.getByRole('heading').textContent).toBe('Nuestra casa')
  expect(screen.getByRole('link', { name: 'Pedir ahora' }).getAttribute('href')).toBe('/menu')
  // Without a number there is nobody to write to.
  expect(screen.queryByRole('link', { name: 'WhatsApp' })).toBeNull()
  expect(aviso).toHaveBeenCalledWith('[sitio] la sección "mala" no se pudo pintar', expect.any(Error))
})

test('a visitor finds everything that the restaurant wrote', () => {
  const foto = { url: '/a.jpg', alt: 'La terraza' }
  // Texts that must appear are a capital and a digit, the digit being the section's place; texts
  // that must be dropped begin with "sin". An item without a title and a question without an
  // answer are of the second kind. The questions come from the content, not from the section's own
  // data.
  const pagina = mostrar(
    [
      { tipo: 'hero', datos: { kicker: 'K1', titulo: 'T1', subtitulo: 'S1' } },
      {
        tipo: 'propuesta',
        datos: { titulo: 'T2', items: [{ titulo: 'I2', texto: 'X2' }, { texto: 'sin título' }] },
      },
      { tipo: 'historia', datos: { titulo: 'T3', texto: 'P3\nP3' } },
      { tipo: 'galeria', datos: { titulo: 'T4', imagenes: [foto, { url: 'javascript:1', alt: 'rota' }] } },
      { tipo: 'promocion', datos: { titulo: 'T5', texto: 'X5', cta_texto: 'C5' } },
      { tipo: 'faq', datos: { titulo: 'T6' } },
      { tipo: 'texto', datos: { kicker: 'K7', titulo: 'T7', texto: 'X7', cta: 'menu', cta_texto: 'C7' } },
      { tipo: 'banner', datos: { kicker: 'K8', titulo: 'T8', texto: 'X8', cta: 'menu', cta_texto: 'C8' } },
    ],
    { faq: [{ q: 'Q6', a: 'A6' }, { q: 'sin respuesta' }] },
  )
  // Matches come in document order, so the comparison checks order as well as presence: "K1T1S1"
  // gives K1, T1, S1. P3 is expected twice because the line break splits that text into two
  // paragraphs.
  const escrito = pagina.textContent?.match(/[A-Z]\d/g)
  expect(escrito).toEqual(
    'K1 T1 S1 T2 I2 X2 T3 P3 P3 T4 T5 X5 C5 T6 Q6 A6 K7 T7 X7 C7 K8 T8 X8 C8'.split(' '),
  )
  expect(pagina.textContent).not.toContain('sin ')
  expect(screen.getByRole('img', { name: 'La terraza' }).getAttribute('src')).toBe('/a.jpg')
  expect(screen.queryByRole('img', { name: 'rota' })).toBeNull()
})

test('the photos of a gallery open one by one, round and round', () => {
  const imagenes = ['uno', 'dos', 'tres'].map((alt) => ({ url: `/${alt}.jpg`, alt }))
  mostrar([{ tipo: 'galeria', datos: { imagenes } }])
  // Looked up anew at each use, because the viewer keys its image by address and replaces the
  // element when the photo changes.
  const abierta = () => within(screen.getByRole('dialog', { name: 'Galería de fotos' })).getByRole('img')
  fireEvent.click(screen.getByRole('button', { name: 'Ampliar: uno' }))
  expect(document.body.style.overflow).toBe('hidden')
  // From the first of three photos a step back gives (0 - 1 + 3) % 3 = 2, the last one; the step
  // forward after it gives (2 + 1 + 3) % 3 = 0, the first again.
  fireEvent.keyDown(abierta(), { key: 'ArrowLeft' })
  expect(abierta().getAttribute('src')).toBe('/tres.jpg')
  fireEvent.click(screen.getByRole('button', { name: 'Foto siguiente' }))
  expect(abierta().getAttribute('src')).toBe('/uno.jpg')
  // A click on the photo must leave the viewer open: the next line still has to find the dialog,
  // and closes it by a click beside the photo.
  fireEvent.click(abierta())
  fireEvent.click(screen.getByRole('dialog'))
  expect(screen.queryByRole('dialog')).toBeNull()
  expect(document.body.style.overflow).toBe('')

  cleanup()
  // The same gallery in a preview: its button is there, but opens no viewer.
  mostrar([{ tipo: 'galeria', datos: { imagenes } }], {}, true)
  fireEvent.click(screen.getByRole('button', { name: 'Ampliar: uno' }))
  expect(screen.queryByRole('dialog')).toBeNull()
})

test('texts know on what they lie', () => {
  const datos = { titulo: 'Hola' }
  // In turn: a light colour, which asks for dark texts and no dimming; a colour that is not
  // hexadecimal, which counts as no background; a picture, dimmed by the default 40 percent; and a
  // banner, which lays its picture itself.
  const pagina = mostrar([
    { id: 'a', tipo: 'texto', datos, estilo: { fondo: 'color', fondo_color: '#f5f5f5' } },
    { id: 'b', tipo: 'texto', datos, estilo: { fondo: 'color', fondo_color: 'red' } },
    { id: 'c', tipo: 'texto', datos, estilo: { fondo: 'imagen', fondo_imagen: '/a.jpg' } },
    { id: 'd', tipo: 'banner', datos, estilo: { fondo: 'imagen', fondo_imagen: '/a.jpg' } },
  ])
  // One row per section: kind of background, tone of the texts, opacity of the dimming layer. The
  // banner's first value is missing because `FondoSeccion` gets no style for it, yet its tone and
  // layer are there.
  const tonos = [...pagina.querySelectorAll<HTMLElement>('[data-sitio-seccion]')].map((seccion) => [
    seccion.querySelector<HTMLElement>('[data-sitio-fondo]')?.dataset.sitioFondo,
    seccion.querySelector<HTMLElement>('[data-sitio-tono]')?.dataset.sitioTono,
    seccion.querySelector<HTMLElement>('[data-sitio-capa]')?.style.opacity,
  ])
  expect(tonos).toEqual([
    ['color', 'oscuro', undefined],
    [undefined, undefined, undefined],
    ['imagen', 'claro', '0.4'],
    [undefined, 'claro', '0.4'],
  ])
})

// The border lies at 900 pixels: 1366 takes the large file, 390 the small one. With less motion
// asked for, no video element is drawn at all, whatever the width.
test.each([
  ['a wide window', 1366, false, '1080.mp4'],
  ['a phone', 390, false, '720.mp4'],
  ['whoever wants less motion', 1366, true, undefined],
])('the film behind a section fits %s', (_quien, ancho, quieto, archivo) => {
  vi.stubGlobal('innerWidth', ancho)
  // Answers every media query alike, which is enough as long as the query for reduced motion is
  // the one that matters here.
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: quieto } as MediaQueryList)
  const carpeta = '/medios/0b0e7c5e-2f0b-4c7e-9d55-8f5d1c2b3a49/abcdef0123'
  // The style names just the large file; the small one and the poster are derived from the same
  // folder.
  const estilo = { fondo: 'video', fondo_video: `${carpeta}/1080.mp4` }
  const pagina = mostrar([{ tipo: 'hero', datos: { titulo: 'Hola' }, estilo }])
  // The poster is expected in all three cases, as it is what remains where no film runs.
  expect(pagina.querySelector(`img[src="${carpeta}/poster.jpg"]`)).not.toBeNull()
  expect(pagina.querySelector('video')?.getAttribute('src')?.split('/').at(-1)).toBe(archivo)
  // `restoreAllMocks` does not undo a stubbed global, so the width is put back here.
  vi.unstubAllGlobals()
})

test('a preview wears its own theme and leads nowhere', () => {
  const sitio = (modo: string) => ({
    tema: { id: 'casual', modo },
    secciones: [
      { tipo: 'cta_final', datos: { titulo: 'Ven' } },
      { tipo: 'faq', datos: {} },
    ],
  })
  const contenido = { faq: [{ q: '¿Abren?', a: 'Sí' }] }
  const pulsada = vi.fn()
  const vista = (modo: string) => (
    // biome-ignore lint/a11y: it hears what the page around the preview would
    <div onClick={pulsada}>
      <VistaSitio sitio={sitio(modo)} contenido={contenido} />
    </div>
  )
  const { container, rerender } = render(vista('claro'), { wrapper: Pagina })
  const marco = container.querySelector<HTMLElement>('[data-sitio-preview]')
  const claro = marco?.style.getPropertyValue('--sitio-fondo')
  // The mode is set on the preview's frame and not on the document, or the staff page around it
  // would change its looks too.
  expect([marco?.dataset.sitioModo, document.documentElement.dataset.sitioModo]).toEqual(['claro', undefined])
  // A new mode changes the serialised theme, which is what makes `VistaSitio` apply it again to
  // the same element.
  rerender(vista('oscuro'))
  expect(marco?.dataset.sitioModo).toBe('oscuro')
  expect(marco?.style.getPropertyValue('--sitio-fondo')).not.toBe(claro)

  // `fireEvent` returns false when a handler has prevented the default, so true means that the
  // event got through.
  const pasa = (elemento: Element, evento = createEvent.click(elemento)) => fireEvent(elemento, evento)
  const boton = screen.getByRole('link', { name: 'Pedir ahora' })
  expect(pasa(boton)).toBe(false)
  expect(pasa(boton, createEvent.keyDown(boton, { key: 'Enter' }))).toBe(false)
  // Tab has to pass even on a link, or the keyboard could not move on through the preview.
  expect(pasa(boton, createEvent.keyDown(boton, { key: 'Tab' }))).toBe(true)
  // Checked before the question is clicked: that click is let through and would reach the outer
  // handler.
  expect(pulsada).not.toHaveBeenCalled()
  expect(pasa(screen.getByText('¿Abren?'))).toBe(true)
  // A submit is stopped whatever element it comes from, unlike clicks and keys, which are stopped
  // on links and buttons.
  expect(pasa(boton, createEvent.submit(boton))).toBe(false)
})
