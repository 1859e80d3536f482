/*
 * Checks how a stored design, which may be damaged in any part, is turned into values fit for
 * drawing. The cases go from whole sections and the theme to pictures, videos, text tone and
 * backgrounds. They call the functions directly with plain objects, and broken input is expected
 * to give a default, null or nothing rather than an error.
 */
import { expect, test } from 'vitest'
import { srcsetFoto } from '@/core/imagenes/fotoSitio.ts'
import type { EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'
import { capaSuperpuesta, focoImagen, tieneFondoPropio, tonoSeccion } from '@/site/documento/fondoSeccion.ts'
import { fuentesVideo } from '@/site/documento/fuentesVideo.ts'
import { resolverImagenSitio } from '@/site/documento/imagenSitio.ts'
import { seccionesVisibles, tieneSecciones } from '@/site/documento/seccionesVisibles.ts'
import { temaDelSitio } from '@/site/documento/temaDelSitio.ts'

test('of a stored design only what can be drawn is taken, each identity once', () => {
  const datos = {}
  const secciones = [
    null,
    { tipo: 'carrusel', datos },
    { tipo: 'texto', datos: [] },
    { tipo: 'texto', datos, visible: false },
    { id: 'a', tipo: 'texto', datos: { titulo: 'primera' } },
    { id: 'a', tipo: 'faq', datos },
    { tipo: 'faq', datos },
    { id: '', tipo: 'faq', datos, visible: null, estilo: ['roto'] },
  ]
  // The number in a made-up id is the place in the stored list, skipped entries included: the
  // seventh entry becomes "faq-6". An empty id counts as none, and `visible: null` does not hide,
  // since only `false` does.
  expect(seccionesVisibles({ secciones }).map(({ id }) => id)).toEqual(['a', 'faq-6', 'faq-7'])
  expect(seccionesVisibles({ secciones })[0]?.seccion.datos).toEqual({ titulo: 'primera' })
  // The first four entries are all undrawable, so a list that holds only them counts as no design.
  expect([null, [], { secciones: 'x' }, { secciones: secciones.slice(0, 4) }].some(tieneSecciones)).toBe(
    false,
  )
})

test('a theme is whole whatever is missing in it', () => {
  // An unknown style, colours that are no object and a missing mode each fall back on their own;
  // `tipografia` is left out altogether.
  const vacio = { id: 'moderno', modo: 'oscuro', colores: { primario: '', secundario: '', acento: '' } }
  expect(temaDelSitio({})).toEqual(vacio)
  expect(temaDelSitio({ tema: { id: 'barroco', colores: 3, tipografia: 'x' } })).toEqual(vacio)
})

test.each([
  [' ARCHIVO: /fotos/a.jpg ', 'firmada:fotos/a.jpg'],
  ['archivo:', null],
  ['//otro.sitio/a.jpg', null],
  ['javascript:alert(1)', null],
  ['data:text/html,x', null],
  [' /local.jpg', '/local.jpg'],
  ['HTTPS://cdn.test/a.jpg', 'HTTPS://cdn.test/a.jpg'],
  [{ url: 'x' }, null],
])('picture %j', (referencia, url) => {
  expect(resolverImagenSitio(referencia, (ruta) => `firmada:${ruta}`)).toBe(url)
})

test('photos and videos of the media library know their other sizes; others do not', () => {
  expect(srcsetFoto('/f-640.webp?v=2')).toBe(
    '/f-640.webp?v=2 640w, /f-1280.webp?v=2 1280w, /f-2400.webp?v=2 2400w',
  )
  expect(srcsetFoto('/f-641.webp')).toBeUndefined()
  const carpeta = '/medios/0b0e7c5e-2f0b-4c7e-9d55-8f5d1c2b3a49/abcdef0123'
  expect(fuentesVideo(`${carpeta}/1080.mp4`)).toEqual({
    v1080: `${carpeta}/1080.mp4`,
    v720: `${carpeta}/720.mp4`,
    poster: `${carpeta}/poster.jpg`,
  })
  // The library pattern is case-sensitive, so the same folder in capitals is not recognised.
  expect(fuentesVideo(`${carpeta.toUpperCase()}/1080.mp4`)).toBeNull()
})

test.each<[EstiloSeccion, string]>([
  [{ fondo: 'color', fondo_color: '#111111' }, 'claro'],
  [{ fondo: 'color', fondo_color: '#ffffff' }, 'oscuro'],
  [{ fondo: 'color', fondo_color: '#ffffff', capa_opacidad: 30 }, 'claro'],
  [{ fondo: 'color', fondo_color: '#ffffff', tono: 'claro' }, 'claro'],
  [{ fondo: 'imagen', fondo_imagen: '/a.jpg' }, 'claro'],
])('text on %j is %s', (estilo, tono) => {
  // Dark text needs a bare, light colour. White under a layer of 30 percent already gets light
  // text, and a stored `tono` overrules everything else.
  expect(tonoSeccion(estilo)).toBe(tono)
})

test('a background is dimmed within limits and cropped around its focus', () => {
  // 120 is cut to the limit of 95, and a colour that is not six hex digits becomes black.
  expect(capaSuperpuesta({ capa_opacidad: 120, capa_color: 'rojo' })).toEqual({
    backgroundColor: '#000000',
    opacity: 0.95,
  })
  expect(capaSuperpuesta({}, 40)?.opacity).toBe(0.4)
  // A stored 0 is a choice, so the default of 40 does not replace it.
  expect(capaSuperpuesta({ capa_opacidad: 0 }, 40)).toBeNull()
  // -20 is raised to 0, while NaN counts as absent and takes the default of 45.
  expect(focoImagen({ foco_x: -20, foco_y: Number.NaN })).toBe('0% 45%')
  expect(tieneFondoPropio({ fondo: 'color', fondo_color: 'red' })).toBe(false)
})
