/*
 * Checks the site document through its life in the editor: the first template, reading what was
 * stored, undo and redo, changes to the list of sections, comparison, and the messages before
 * publishing. Most tests start from one shared template, which works because the functions give
 * back new documents and leave the old one as it was. Where toBe is used, the very same object
 * must come back, since aplicarCambio takes an unchanged reference to mean that nothing was
 * edited.
 */
import { expect, test } from 'vitest'
import { datosPorOmision } from '@/builder/documento/datosPorOmision.ts'
import {
  aplicarCambio,
  deshacer,
  type HistorialSitio,
  historialInicial,
  rehacer,
} from '@/builder/documento/historialSitio.ts'
import {
  actualizarSeccion,
  conSeccionVisible,
  duplicarSeccion,
  idSeccionNueva,
  insertarSeccionDespues,
  moverSeccion,
  nuevaSeccion,
  tiposDisponibles,
} from '@/builder/documento/listaSecciones.ts'
import { limpiarEstilo, mismoSitio, normalizarSitio } from '@/builder/documento/normalizarSitio.ts'
import { plantillaInicial, temaPorOmision } from '@/builder/documento/plantillaInicial.ts'
import { leerSitio, type SeccionSitio, type Sitio } from '@/builder/documento/Sitio.ts'
import { validarSitio } from '@/builder/documento/validarSitio.ts'
import { TIPOS_SECCION, type TipoSeccion } from '@/core/tema/tiposSeccion.ts'
import type { DatosSeccion, EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'

const plantilla = plantillaInicial('Casa Luz', temaPorOmision())
/**
 * Each section made here has the id "una"; a test that needs several on a page gives the others
 * their own.
 */
const seccion = (tipo: TipoSeccion, datos: DatosSeccion, estilo?: EstiloSeccion): SeccionSitio => ({
  id: 'una',
  tipo,
  datos,
  ...(estilo && { estilo }),
})
const con = (...secciones: readonly SeccionSitio[]): Sitio => ({ ...plantilla, secciones })
/**
 * A page filled to the limit, texto-1 to texto-20.
 */
const veinte = Array.from({ length: 20 }, (_, n) => ({ ...seccion('texto', {}), id: `texto-${n + 1}` }))
const ids = (secciones: readonly SeccionSitio[]) => secciones.map(({ id }) => id)

test('a restaurant begins with a page in its colours that lacks nothing', () => {
  expect(ids(plantilla.secciones)).toEqual([
    'hero-1',
    'propuesta-1',
    'destacados-1',
    'menu-preview-1',
    'ubicacion-1',
    'cta-final-1',
  ])
  expect(validarSitio(plantilla)).toEqual([])
  // Colours come out in lower case, and "rojo", which is no hex colour, does not get into the
  // theme.
  expect(temaPorOmision('#C2410C', 'rojo').colores).toEqual({
    primario: '#c2410c',
    secundario: '#1c1917',
    acento: '#b45309',
  })
  expect(datosPorOmision('historia', ' ').texto).toMatch(/^En nuestro restaurante cocinamos/)
})

test('what somebody else stored can be edited, whatever is wrong in it', () => {
  // The null is left out but still counts as a place, so the section without an id at place 1
  // becomes faq-1. The second "a" gets "-otra" added, and the unknown type "carrusel" is kept with
  // its data.
  const roto = {
    tema: { id: 'x' },
    otro: 1,
    secciones: [
      null,
      { tipo: 'faq' },
      { id: 'a', tipo: 'faq' },
      { id: 'a', tipo: 'carrusel', datos: { b: 1 } },
    ],
  }
  const leido = leerSitio(roto)
  expect(ids(leido.secciones)).toEqual(['faq-1', 'a', 'a-otra'])
  expect(leido).toMatchObject({
    otro: 1,
    tema: { id: 'x', colores: {} },
    secciones: [{ datos: {} }, {}, { datos: { b: 1 } }],
  })
  // Compared as text, so a sound document must keep the order of its keys too.
  expect(JSON.stringify(leerSitio(plantilla))).toBe(JSON.stringify(plantilla))
})

/** Types "a", "ab", … into a title at these times. */
function escribir(historial: HistorialSitio, clave: string | null, ...tiempos: readonly number[]) {
  // The time also serves as the version, which makes each edit a real change and tells later which
  // state is present.
  return tiempos.reduce(
    (hasta, at) => aplicarCambio(hasta, (sitio) => ({ ...sitio, version: at }), clave, at),
    historial,
  )
}

test('typing without a pause is one step back, and a step back ends it', () => {
  const inicio = historialInicial(plantilla)
  // Each gap is 1,199 ms and is measured from the edit before, not from the first, so typing that
  // lasts 2,398 ms in all is still one step.
  expect(escribir(inicio, 'titulo', 1_000, 2_199, 3_398).pasado).toHaveLength(1)
  // A gap of exactly 1,200 ms is no longer below the limit and begins a new step.
  expect(escribir(inicio, 'titulo', 1_000, 2_200).pasado).toHaveLength(2)
  // Without a key, edits do not join, however close they are.
  expect(escribir(inicio, null, 1_000, 1_001).pasado).toHaveLength(2)
  const vuelta = deshacer(escribir(inicio, 'titulo', 1_000, 3_000))
  expect([vuelta.presente.version, rehacer(vuelta).presente.version]).toEqual([1_000, 3_000])
  // Only 1 ms after the last edit and with the same key, yet a new step: going back cleared the
  // key. The new edit also empties what could have been redone.
  expect(escribir(vuelta, 'titulo', 3_001)).toMatchObject({ pasado: { length: 2 }, futuro: [] })
  expect(aplicarCambio(vuelta, (sitio) => sitio)).toBe(vuelta)
  expect([deshacer(inicio), rehacer(inicio)]).toEqual([inicio, inicio])
})

test('eighty steps lead back, each to what it was', () => {
  // 81 edits exceed the 80 steps by one, so the template itself falls out of the past. Going back
  // ends at version 1, and the last ten of the 90 turns change nothing.
  let historial = escribir(historialInicial(plantilla), null, ...Array.from({ length: 81 }, (_, n) => n + 1))
  for (let n = 0; n < 90; n++) historial = deshacer(historial)
  expect([historial.presente.version, historial.futuro.length]).toEqual([1, 80])
})

test('sections are added, copied and moved within the limits of a page', () => {
  // texto-2 is skipped to leave a gap in the numbers: the list holds texto-1, texto-3 and texto-4.
  const [uno, dos, tres] = veinte.filter((_, n) => n !== 1)
  const lista = [uno, dos, tres].filter((una) => una !== undefined)
  // The lowest free number is taken, so the gap at 2 is filled. The underscore of a type becomes a
  // hyphen in the id.
  expect([idSeccionNueva('texto', lista), idSeccionNueva('cta_final', lista)]).toEqual([
    'texto-2',
    'cta-final-1',
  ])
  const nueva = nuevaSeccion('faq', '', lista)
  expect(ids(insertarSeccionDespues(lista, nueva, 'texto-1'))).toEqual([
    'texto-1',
    'faq-1',
    'texto-3',
    'texto-4',
  ])
  // When the section to follow is not found, the new one goes to the end.
  expect(ids(insertarSeccionDespues(lista, nueva, 'nadie')).at(-1)).toBe('faq-1')
  expect(ids(moverSeccion(lista, 2, 0))).toEqual(['texto-4', 'texto-1', 'texto-3'])
  // Place 3 lies past the end of three sections, so the same list comes back.
  expect(moverSeccion(lista, 0, 3)).toBe(lista)

  const copia = duplicarSeccion(lista, 'texto-1')
  expect([ids(copia.secciones), copia.nuevoId]).toEqual([
    ['texto-1', 'texto-2', 'texto-3', 'texto-4'],
    'texto-2',
  ])
  // The copy has data of its own instead of a reference to the original's.
  expect(copia.secciones[1]?.datos).not.toBe(uno?.datos)
  // Three refusals that leave the list as it is: a type held once, a full page, and an id that is
  // not there.
  for (const [secciones, id] of [
    [plantilla.secciones, 'hero-1'],
    [veinte, 'texto-1'],
    [lista, 'nadie'],
  ] as const)
    expect(duplicarSeccion(secciones, id)).toEqual({ secciones, nuevoId: null })

  // Relies on hero being the first type; the template already has one, so all the others remain.
  expect(tiposDisponibles(plantilla.secciones)).toEqual(TIPOS_SECCION.slice(1))
  expect(tiposDisponibles(veinte)).toEqual([])
  const cambiado = actualizarSeccion(plantilla, 'hero-1', (una) => ({ ...una, visible: false }))
  expect([cambiado.secciones[0]?.visible, cambiado.secciones[1]]).toEqual([false, plantilla.secciones[1]])
})

test('a section that is missed on the page comes into sight, and is added where there is none', () => {
  const conPreguntas = conSeccionVisible(plantilla, 'faq', 'Casa Luz')
  // The added section goes before the closing one, not after it.
  expect(ids(conPreguntas.secciones.slice(-2))).toEqual(['faq-1', 'cta-final-1'])
  expect(conSeccionVisible(conPreguntas, 'faq', '')).toBe(conPreguntas)
  const oculta = actualizarSeccion(conPreguntas, 'faq-1', (una) => ({ ...una, visible: false }))
  // A hidden section is shown again, not added a second time.
  expect(conSeccionVisible(oculta, 'faq', '')).toEqual(conPreguntas)
})

test('what makes no difference on the page is no difference', () => {
  const uno = con(
    seccion(
      'texto',
      { titulo: ' a ', kicker: '  ', cta: null, n: 0, si: false, lista: [] },
      { fondo_color: '' },
    ),
  )
  // Blank text and null are dropped, while 0, false and an empty list are values and stay. Text
  // that has content keeps its outer spaces. A style left with nothing disappears, and a missing
  // visible is written out as true.
  expect(normalizarSitio(uno).secciones).toEqual([
    { id: 'una', tipo: 'texto', visible: true, datos: { titulo: ' a ', n: 0, si: false, lista: [] } },
  ])
  expect([mismoSitio(uno, normalizarSitio(uno)), mismoSitio(null, undefined), mismoSitio(uno, null)]).toEqual(
    [true, true, false],
  )
  // The order of keys counts: the same data in another order is a difference.
  expect(mismoSitio(con(seccion('texto', { a: 1, b: 2 })), con(seccion('texto', { b: 2, a: 1 })))).toBe(false)
  const tema = { ...plantilla.tema, otro: 1, tipografia: { titulos: '', texto: 'lora' } }
  // A key that the theme does not know is dropped, and so is the blank font for titles.
  expect(normalizarSitio({ ...plantilla, tema }).tema).toEqual({
    ...plantilla.tema,
    tipografia: { texto: 'lora' },
  })
  expect(limpiarEstilo({ capa_opacidad: 0, degradado: false, tono: undefined })).toEqual({
    capa_opacidad: 0,
    degradado: false,
  })
})

/**
 * A photo in good order. In the gallery row it stands beside one that is neither uploaded nor
 * described, so the messages there concern the second photo and the count of two.
 */
const foto = { url: '/a.jpg', alt: 'a' }
// Each row is a section and the messages it must give, in order; a row without messages can be
// published. Lengths are tried one past the limit, such as 121 against 120. A hidden promotion may
// keep its sample text, but a hidden gallery is still reported. " Archivo:" with a leading space
// and a capital still counts as not uploaded, and the short "#FFF" does not count as a chosen
// colour.
test.each<[SeccionSitio, ...string[]]>([
  [seccion('hero', { titulo: ' ', subtitulo: 'a' }), 'Portada: falta el título.'],
  [
    seccion('hero', { titulo: 'a'.repeat(121), subtitulo: 'a', imagen_url: ' Archivo:x/y.jpg' }),
    'Portada: el título es muy largo (máximo 120).',
    'Portada: una foto todavía no está subida al sitio.',
  ],
  [
    seccion('historia', { titulo: 'a', texto: 'a'.repeat(4001) }),
    'Nuestra historia: el texto es muy largo (máximo 4000).',
  ],
  [seccion('hero', { titulo: 'a', subtitulo: 'a'.repeat(300) })],
  // In this layout no panel asks for the video.
  [seccion('hero', { titulo: 'a', subtitulo: 'a', estilo: 'dividido' }, { fondo: 'video' })],
  [
    seccion('hero', { titulo: 'a', subtitulo: 'a' }, { fondo: 'video' }),
    'Portada: elige el video de fondo (o cambia el tipo de fondo).',
  ],
  [
    seccion('texto', datosPorOmision('texto', '')),
    'Bloque de texto: el título todavía es el de ejemplo: escribe el tuyo.',
    'Bloque de texto: el texto todavía es el de ejemplo: escribe el tuyo.',
  ],
  [{ ...seccion('promocion', datosPorOmision('promocion', '')), visible: false }],
  [seccion('propuesta', { items: 'x' }), 'Lo que nos distingue: necesita de 3 a 4 puntos.'],
  [
    seccion('propuesta', {
      items: [{ titulo: 'a', texto: 'a' }, { titulo: 'a', texto: 'a' }, { titulo: 'a' }],
    }),
    'Lo que nos distingue: al punto 3 le falta título o texto.',
  ],
  [
    { ...seccion('galeria', { imagenes: [foto, { url: 'archivo:x' }] }), visible: false },
    'Galería de fotos: necesita de 3 a 9 fotos (o elimínala).',
    'Galería de fotos: una foto todavía no está subida al sitio.',
    'Galería de fotos: a la foto 2 le falta su descripción.',
  ],
  [seccion('banner', { titulo: 'a' })],
  [
    seccion('banner', { titulo: 'a', texto: 'a'.repeat(401) }),
    'Banner con foto o video: el texto es muy largo (máximo 400).',
  ],
  [
    seccion('faq', {}, { fondo: 'color', fondo_color: '#FFF' }),
    'Preguntas frecuentes: elige el color de fondo.',
  ],
  [
    seccion('faq', {}, { fondo: 'imagen', fondo_video: 'blob:x' }),
    'Preguntas frecuentes: elige la foto de fondo (o cambia el tipo de fondo).',
    'Preguntas frecuentes: el video de fondo todavía no está subido.',
  ],
])('before %j is published', (una, ...textos) => {
  // Keeps one section in sight, since a hidden row alone would also bring the message that all
  // sections are hidden. It gives no message of its own.
  const visible = { ...seccion('resenas', {}), id: 'otra' }
  expect(validarSitio(con(una, visible))).toEqual(textos.map((texto) => ({ seccionId: 'una', texto })))
})

test('a page needs something to show, and has an end', () => {
  const textos = (sitio: Sitio) => validarSitio(sitio).map(({ texto }) => texto)
  expect(textos(con())).toEqual(['Agrega al menos una sección.'])
  expect(textos(con({ ...seccion('faq', {}), visible: false }))).toEqual([
    'Todas las secciones están ocultas.',
  ])
  // Twenty and one make 21. Only the first message is compared, so whatever the empty sections
  // report after it does not matter.
  expect(textos(con(...veinte, seccion('faq', {})))[0]).toBe('Máximo 20 secciones.')
})
