// @vitest-environment happy-dom
// @vitest-environment-options { "settings": { "handleDisabledFileLoadingAsSuccess": true } }
import { cleanup, render } from '@testing-library/react'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { aplicarMarcaEmpresa } from '@/core/tema/aplicarMarcaEmpresa.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'
import { useTemaEnDocumento } from '@/core/tema/useTemaEnDocumento.ts'

const raiz = document.documentElement
const urbano: TemaSitio = { id: 'urbano', modo: 'claro', colores: { primario: '#0a7d5e' } }
/**
 * No mode, so it is dark; `Inter` is not a font id, so only the headings change.
 */
const casual: TemaSitio = { id: 'casual', colores: {}, tipografia: { titulos: 'caveat', texto: 'Inter' } }
const marca = (branding: object) => ({ name: 'La Parota', branding })

/**
 * Draws nothing; mounting puts the theme on, a null theme or unmounting lets it go.
 */
function Pagina({ tema }: { tema: TemaSitio | null }) {
  useTemaEnDocumento(tema)
  return null
}

// The branding changes an icon and a theme colour that the page already has, so both must be
// there.
beforeEach(() => {
  document.head.innerHTML =
    '<link rel="icon" href="/favicon.svg" type="image/svg+xml"><meta name="theme-color" content="#16213A">'
  document.title = ''
})
// The document is shared by all the tests. Themes are let go first, then the branding, and what is
// left of the style is wiped last.
afterEach(() => {
  cleanup()
  aplicarMarcaEmpresa(null)
  raiz.removeAttribute('style')
})

test('the theme that came last shows, and the page is as it was once all are gone', () => {
  // The page's own attribute and its `important` property make it visible whether restoring is
  // exact.
  raiz.setAttribute('data-sitio-tema', 'propio')
  raiz.style.setProperty('--radius', '3px', 'important')
  raiz.style.setProperty('--primary', '1 2% 3%')
  // The opening tag alone, which holds all the attributes of the root element.
  const antes = raiz.outerHTML.split('>')[0]

  const abajo = render(<Pagina tema={urbano} />)
  const arriba = render(<Pagina tema={casual} />)
  expect(raiz.dataset).toMatchObject({ sitioTema: 'casual', sitioModo: 'oscuro', sitioTarjeta: 'suave' })
  // Still mounted but without a theme, so the one below shows again.
  arriba.rerender(<Pagina tema={null} />)
  expect(raiz.dataset).toMatchObject({ sitioTema: 'urbano', sitioModo: 'claro' })
  expect(raiz.style.getPropertyValue('--sitio-primario')).toBe('164 85% 26%')
  arriba.rerender(<Pagina tema={casual} />)
  // The lower theme goes first here; that must not disturb the one on top.
  abajo.unmount()
  expect(raiz.dataset.sitioTema).toBe('casual')
  arriba.unmount()

  expect(raiz.outerHTML.split('>')[0]).toBe(antes)
  expect(raiz.style.getPropertyPriority('--radius')).toBe('important')
  // The clean-up after each test removes only `style`, so this attribute would leak into the next
  // one.
  raiz.removeAttribute('data-sitio-tema')
})

test('the fonts of a theme are asked for once', () => {
  const hojas = () =>
    [...document.querySelectorAll('[data-sitio-fuentes]')].map((hoja) =>
      hoja.getAttribute('data-sitio-fuentes'),
    )
  // Only `anton` is a font id. With a single valid choice the style's own sheet is needed too,
  // hence two sheets.
  const fuente: TemaSitio = { id: 'elegante', colores: {}, tipografia: { titulos: 'anton', texto: 'Anton' } }
  render(<Pagina tema={fuente} />).unmount()
  // A new object with the same content, mounted after the first is gone: the sheets stay in the
  // page and are not added again.
  render(<Pagina tema={{ ...fuente }} />)
  expect(hojas()).toEqual(['elegante', 'fuente-anton'])
  expect(document.querySelectorAll('[data-sitio-preconnect]')).toHaveLength(1)
})

test('a restaurant gives the page its colours, icon and name, and takes them along', () => {
  aplicarMarcaEmpresa(marca({ primary_color: '#c2410c', secondary_color: '#FDE047', logo_url: '/logo.png' }))
  const valor = (propiedad: string) => raiz.style.getPropertyValue(propiedad)
  expect(valor('--primary')).toBe('17 88% 40%')
  expect(valor('--primary-foreground')).toBe('0 0% 100%')
  expect(valor('--shadow-brand')).toBe('0 10px 30px -8px hsl(17 88% 40% / 0.35)')
  // The light yellow takes `#111111` as its text; 17 of 255 is 7%.
  expect(valor('--slate-foreground')).toBe('0 0% 7%')
  const icono = document.querySelector<HTMLLinkElement>('link[rel=icon]')
  // The old type was that of an SVG and must not remain beside the address of a PNG.
  expect([icono?.getAttribute('href'), icono?.type]).toEqual(['/logo.png', ''])
  expect(document.querySelector('meta')?.content).toBe('#c2410c')
  expect(document.title).toBe('La Parota')

  // A title set after the branding counts as the page's own: neither the old title nor `Otra` may
  // replace it.
  document.title = 'Menú'
  // `rojo` gives null in each row, so the earlier colours go and none take their place.
  aplicarMarcaEmpresa({ name: 'Otra', branding: { primary_color: 'rojo' } })
  expect(raiz.getAttribute('style') ?? '').toBe('')
  expect(icono?.getAttribute('href')).toBe('/favicon.svg')
  expect(document.title).toBe('Menú')
})

test('branding that arrives under a theme changes what is below it, not the theme', () => {
  const sitio = render(<Pagina tema={urbano} />)
  const conTema = raiz.getAttribute('style')
  aplicarMarcaEmpresa(marca({ primary_color: '#c2410c' }))
  expect(raiz.style.getPropertyValue('--primary')).not.toBe('17 88% 40%')
  // The expected value is cut from the style as it was before the branding arrived.
  expect(raiz.style.getPropertyValue('--primary')).toBe(/--primary: ([^;]+)/.exec(conTema ?? '')?.[1])
  sitio.unmount()
  // The branding was kept beneath the theme and appears once that is gone.
  expect(raiz.style.getPropertyValue('--primary')).toBe('17 88% 40%')
  // Branding sets no `--background`, so nothing of the theme's may stay.
  expect(raiz.style.getPropertyValue('--background')).toBe('')
})
