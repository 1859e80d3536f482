/*
 * Describes as data which fields each type of section asks for, and how long their texts may be.
 * `CAMPOS_SECCION` is the one source: the limits for texts of several lines are derived from it,
 * and a type it does not know has none. `largosAlPublicar` then lays the older, wider limits over
 * these, so a hero's `subtitulo` is offered with 240 letters but may be published with 300.
 */
import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'

/**
 * Told apart by `clase`. Only a "texto" names the field it writes to; for the other classes,
 * whoever draws them has to know where the value belongs.
 */
export type CampoSeccion =
  | {
      readonly clase: 'texto'
      readonly campo: string
      readonly etiqueta: string
      readonly max: number
      /** How high the field is; without it, it is a single line. */
      readonly filas?: number
      /** Shown only once this field has a value. */
      readonly si?: string
    }
  | { readonly clase: 'destino'; readonly etiqueta: string; readonly opcional?: boolean }
  | { readonly clase: 'nota'; readonly texto: string }
  | { readonly clase: 'acomodo' | 'foto' | 'puntos' | 'galeria' }

/**
 * Leaves `filas` out, which makes it a single line and also keeps its limit out of
 * `largosDeParrafos`.
 */
const linea = (campo: string, etiqueta: string, max: number): CampoSeccion => ({
  clase: 'texto',
  campo,
  etiqueta,
  max,
})
/**
 * With `filas` set, `max` becomes a limit at publishing too, unless `LARGOS_DE_ANTES` has another
 * for that field.
 */
const parrafo = (campo: string, etiqueta: string, max: number, filas: number): CampoSeccion => ({
  clase: 'texto',
  campo,
  etiqueta,
  max,
  filas,
})
const nota = (texto: string): CampoSeccion => ({ clase: 'nota', texto })

/**
 * These entries are shared by several types, so a change to one reaches each section that lists
 * it. Where a type needs another limit it has its own entry, like the hero's title with 90.
 */
const KICKER = linea('kicker', 'Texto pequeño arriba (opcional)', 60)
const TITULO = linea('titulo', 'Título', 80)
const TITULO_OPCIONAL = linea('titulo', 'Título (opcional)', 80)
const TITULO_LARGO = linea('titulo', 'Título', 120)
const SUBTITULO_OPCIONAL = linea('subtitulo', 'Subtítulo (opcional)', 160)
/**
 * Writes to the same `cta_texto` as the entry below, but is shown whether or not a destination is
 * set.
 */
const TEXTO_DEL_BOTON = linea('cta_texto', 'Texto del botón (opcional)', 30)
/**
 * The order matters to whoever fills it in: the text is asked for only once `cta` has a value, so
 * the destination comes first.
 */
const BOTON_OPCIONAL: readonly CampoSeccion[] = [
  { clase: 'destino', etiqueta: 'Botón', opcional: true },
  { clase: 'texto', campo: 'cta_texto', etiqueta: 'Texto del botón (opcional)', max: 30, si: 'cta' },
]

/** What can be written into each type of section, in the order in which it is asked for. */
export const CAMPOS_SECCION: Readonly<Record<TipoSeccion, readonly CampoSeccion[]>> = {
  hero: [
    KICKER,
    linea('titulo', 'Título', 90),
    parrafo('subtitulo', 'Subtítulo', 240, 2),
    { clase: 'acomodo' },
    { clase: 'destino', etiqueta: 'Botón principal' },
    { clase: 'foto' },
  ],
  propuesta: [TITULO_OPCIONAL, { clase: 'puntos' }, nota('De 3 a 4 puntos.')],
  destacados: [TITULO, SUBTITULO_OPCIONAL, nota('Muestra los platillos marcados como destacados en Menú.')],
  menu_preview: [TITULO, SUBTITULO_OPCIONAL, nota('Muestra tus categorías y platillos del menú.')],
  historia: [
    TITULO,
    parrafo('texto', 'Texto (deja una línea vacía entre párrafos)', 2000, 6),
    { clase: 'foto' },
  ],
  galeria: [TITULO_OPCIONAL, { clase: 'galeria' }],
  promocion: [
    TITULO,
    parrafo('texto', 'Texto', 400, 2),
    TEXTO_DEL_BOTON,
    { clase: 'destino', etiqueta: 'El botón lleva a' },
  ],
  resenas: [TITULO_OPCIONAL, nota('Muestra tus reseñas de Google (Integraciones).')],
  faq: [TITULO_OPCIONAL, nota('Las preguntas se editan en Textos del sitio.')],
  ubicacion: [
    TITULO,
    parrafo('texto', 'Texto (opcional)', 300, 2),
    nota('Las direcciones y horarios salen de tus sucursales.'),
  ],
  cta_final: [TITULO, parrafo('texto', 'Texto', 300, 2), { clase: 'destino', etiqueta: 'Botón' }],
  texto: [
    KICKER,
    TITULO_LARGO,
    parrafo('texto', 'Texto (deja una línea vacía entre párrafos)', 4000, 8),
    ...BOTON_OPCIONAL,
  ],
  banner: [
    KICKER,
    TITULO_LARGO,
    parrafo('texto', 'Texto (opcional)', 400, 2),
    ...BOTON_OPCIONAL,
    { clase: 'foto' },
    nota('Para poner un video o un color de fondo, usa la pestaña Diseño.'),
  ],
}

/**
 * Stands apart because the "puntos" entry names no field and no length. It limits the text of each
 * point as it is typed, and `largosDeParrafos` does not include it.
 */
export const LARGO_DE_PUNTO = 200

/** How many letters each text of several lines may have; people paste longer ones. */
const largosDeParrafos = (tipo: TipoSeccion): Readonly<Record<string, number>> =>
  Object.fromEntries(
    (Object.hasOwn(CAMPOS_SECCION, tipo) ? CAMPOS_SECCION[tipo] : []).flatMap((campo) =>
      campo.clase === 'texto' && campo.filas ? [[campo.campo, campo.max]] : [],
    ),
  )

/** Sites have longer ones, from before and from elsewhere: these must not keep all else from being published. */
const LARGOS_DE_ANTES: Partial<Record<TipoSeccion, Readonly<Record<string, number>>>> = {
  hero: { subtitulo: 300 },
  historia: { texto: 4000 },
  promocion: { texto: 600 },
  cta_final: { texto: 400 },
}

/** The same for what is published. */
export const largosAlPublicar = (tipo: TipoSeccion): Readonly<Record<string, number>> => ({
  ...largosDeParrafos(tipo),
  ...LARGOS_DE_ANTES[tipo],
})

/**
 * `as const` keeps each `valor` as a literal type, so a type of the permitted values can be taken
 * from the list.
 */
export const DESTINOS_BOTON = [
  { valor: 'pedir', etiqueta: 'Pedir en línea' },
  { valor: 'menu', etiqueta: 'Ver el menú' },
  { valor: 'whatsapp', etiqueta: 'Escribir por WhatsApp' },
] as const

/**
 * Fixed in the same way; the order here is the order of the list itself.
 */
export const OPCIONES_ACOMODO = [
  { valor: 'imagen_completa', etiqueta: 'Foto de fondo completa' },
  { valor: 'dividido', etiqueta: 'Texto y foto lado a lado' },
  { valor: 'centrado', etiqueta: 'Texto centrado' },
] as const
