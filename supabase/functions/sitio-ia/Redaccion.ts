import type { ContenidoIA } from '../_comun/BorradorIA.ts'
import { campos, listaDe, textoDe } from './leerDe.ts'

/** Everything that is written for a site. Which sections it gets, and the photos in them, is not the writer's business. */
export interface Redaccion {
  readonly estilo: string
  readonly modo: 'claro' | 'oscuro'
  /** Why this style suits the restaurant. */
  readonly razon: string
  /** One sentence that goes with the name. */
  readonly frase: string
  readonly secciones: TextosDeSecciones
  readonly contenido: Required<ContenidoIA>
  readonly notas: readonly string[]
}

export type TipoEscrito = keyof typeof TEXTOS_DE_SECCION
export type TextosDeSecciones = Readonly<Record<TipoEscrito, Readonly<Record<string, unknown>>>>

/** The texts of each section with the letters that they may have. */
export const TEXTOS_DE_SECCION = {
  hero: { kicker: 60, titulo: 90, subtitulo: 240 },
  propuesta: { titulo: 80 },
  destacados: { titulo: 80, subtitulo: 160 },
  historia: { titulo: 80, texto: 2000 },
  galeria: { titulo: 80 },
  menu_preview: { titulo: 80, subtitulo: 160 },
  faq: { titulo: 80 },
  ubicacion: { titulo: 80, texto: 300 },
  cta_final: { titulo: 80, texto: 300 },
} as const satisfies Readonly<Record<string, Readonly<Record<string, number>>>>

export const ICONOS = [
  'ChefHat',
  'Clock',
  'Bike',
  'Leaf',
  'Flame',
  'Heart',
  'Star',
  'Coffee',
  'Wine',
  'Fish',
  'Users',
  'MapPin',
  'Store',
  'Smile',
] as const

export const esTipoEscrito = (tipo: string): tipo is TipoEscrito => Object.hasOwn(TEXTOS_DE_SECCION, tipo)

const texto = { type: 'string' }
export const objetoDe = (properties: Readonly<Record<string, object>>) => ({
  type: 'object',
  additionalProperties: false,
  required: Object.keys(properties),
  properties,
})

const ITEMS = {
  type: 'array',
  items: objetoDe({ icono: { type: 'string', enum: ICONOS }, titulo: texto, texto }),
}

/** The JSON that is asked for when a section is written. */
export const formaDeSeccion = (tipo: TipoEscrito) =>
  objetoDe({
    ...Object.fromEntries(Object.keys(TEXTOS_DE_SECCION[tipo]).map((campo) => [campo, texto])),
    ...(tipo === 'propuesta' && { items: ITEMS }),
  })

/** What was written for a section, each text no longer than it may be; what is missing comes from `otros`. */
export function leerSeccion(
  tipo: TipoEscrito,
  escrito: unknown,
  otros: Readonly<Record<string, unknown>>,
): Readonly<Record<string, unknown>> {
  const leido = campos(escrito)
  const textos = Object.entries(TEXTOS_DE_SECCION[tipo]).map(([campo, largo]) => [
    campo,
    textoDe(leido[campo], largo) || otros[campo],
  ])
  if (tipo !== 'propuesta') return Object.fromEntries(textos)
  const items = listaDe(leido.items).flatMap((item) => {
    const { icono, titulo, texto: cuerpo } = campos(item)
    const [uno, otro] = [textoDe(titulo, 60), textoDe(cuerpo, 200)]
    return uno && otro ? [{ icono: ICONOS.find((i) => i === icono) ?? 'Star', titulo: uno, texto: otro }] : []
  })
  return { ...Object.fromEntries(textos), items: items.length >= 3 ? items.slice(0, 4) : otros.items }
}
