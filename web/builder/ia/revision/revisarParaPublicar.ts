/*
 * Collects what keeps a proposal from going public, as Spanish sentences to show; an empty list
 * means that nothing was found. Visible sections are tested first, then the long texts outside
 * them, then the colours of the theme, and the messages keep that order. A section gives one
 * message at most, so a second problem in it shows up only once the first is solved.
 */
import { esInstruccion } from '@/builder/documento/datosPorOmision.ts'
import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import type { RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { largosAlPublicar } from '@/builder/secciones/camposSeccion.ts'
import { esColorHex } from '@/site/documento/fondoSeccion.ts'

export const ETIQUETAS_SECCION_IA: Readonly<Record<string, string>> = {
  hero: 'Portada',
  propuesta: 'Lo que nos distingue',
  destacados: 'Platillos destacados',
  historia: 'Nuestra historia',
  galeria: 'Galería',
  menu_preview: 'Vista del menú',
  promocion: 'Promoción',
  resenas: 'Reseñas',
  faq: 'Preguntas frecuentes',
  ubicacion: 'Ubicación',
  cta_final: 'Invitación final',
  texto: 'Texto',
  banner: 'Banner',
}

/**
 * Of the texts outside the sections that have several lines. They are as long as «Textos del sitio» lets them be: a proposal goes
 * on with what its owner has written there.
 */
export const LARGOS_DE_TEXTOS = { nosotros: 10_000, google: 155, respuesta: 2000 } as const

/** Google shows less of it, and takes it all the same. */
const LARGO_PARA_GOOGLE = 320

/**
 * Section types that need a title of their own. `propuesta` is not among them because its points
 * carry the titles, and those are tested apart.
 */
const CON_TITULO = ['hero', 'destacados', 'historia', 'menu_preview', 'promocion', 'ubicacion', 'cta_final']

/** What keeps a generated site from the public, in words for people. */
export function revisarParaPublicar({ tema, secciones, contenido }: RevisionIA): readonly string[] {
  // Only an explicit false hides a section; one without the flag counts as visible. Hidden
  // sections are not tested, so hiding a half-done one lets the rest go out.
  const visibles = secciones.filter(({ visible }) => visible !== false)
  // Lengths may reach their limit: an answer of 2000 characters passes, and one of 2001 gives a
  // message.
  return [
    ...(visibles.length > 0 ? [] : ['Muestra al menos una sección.']),
    ...visibles.flatMap((seccion) => {
      const problema = problemaDe(seccion)
      return problema ? `${ETIQUETAS_SECCION_IA[seccion.tipo] ?? seccion.tipo}: ${problema}` : []
    }),
    ...[
      ['El texto de “Nosotros”', contenido.about?.body, LARGOS_DE_TEXTOS.nosotros] as const,
      ['La descripción en Google', contenido.seo?.description, LARGO_PARA_GOOGLE] as const,
      ...(contenido.faq ?? []).map(
        ({ q, a }) => [`La respuesta a “${q}”`, a, LARGOS_DE_TEXTOS.respuesta] as const,
      ),
    ].flatMap(([cual, texto = '', largo]) =>
      texto.length > largo ? `${cual}: el texto es muy largo (máximo ${largo}).` : [],
    ),
    ...Object.entries(tema.colores).flatMap(([nombre, color]) =>
      esColorHex(color) ? [] : `El color ${nombre} no es válido.`,
    ),
  ]
}

/**
 * The order of these tests decides which problem is told, as each returns at once: a hero that
 * still has the example title hears of that, not of a text that is too long.
 */
function problemaDe({ tipo, datos }: SeccionSitio): string | null {
  const lista = (valor: unknown): readonly unknown[] => (Array.isArray(valor) ? valor : [])
  if (tipo === 'galeria' && lista(datos.imagenes).length < 3)
    return 'elige al menos 3 fotos u oculta la sección.'
  if (tipo === 'propuesta') {
    const puntos = lista(datos.items)
    return puntos.length < 3 || puntos.some((punto) => !tieneTitulo(punto))
      ? 'necesita de 3 a 4 puntos con título.'
      : null
  }
  if (esInstruccion(datos.titulo) || esInstruccion(datos.texto))
    return 'todavía dice el texto de ejemplo: escribe el tuyo.'
  // `largo` becomes the pair of field and limit for the first field that is too long, and the
  // message quotes the limit.
  const largo = Object.entries(largosAlPublicar(tipo)).find(
    ([campo, max]) => String(datos[campo]).length > max,
  )
  if (largo) return `hay un texto muy largo (máximo ${largo[1]}).`
  return CON_TITULO.includes(tipo) && !tieneTitulo(datos) ? 'escribe un título.' : null
}

function tieneTitulo(cosa: unknown): boolean {
  // Object() turns null or undefined into an empty object, so a point without content counts as
  // untitled instead of throwing. A title of blanks counts as none too.
  const { titulo } = Object(cosa)
  return typeof titulo === 'string' && titulo.trim() !== ''
}
