import type { TipoSeccion } from '@/core/tema/tiposSeccion.ts'

/** The design of a restaurant's home page, as it is stored. Everything in it comes from people and older versions. */
export interface DocumentoSitio {
  readonly version?: number
  readonly tema?: unknown
  readonly secciones?: unknown
}

export interface Seccion {
  readonly id?: unknown
  readonly tipo: TipoSeccion
  readonly visible?: unknown
  /** The content; each type reads its own fields and trusts none of them. */
  readonly datos: DatosSeccion
  readonly estilo?: unknown
}

export type DatosSeccion = Readonly<Record<string, unknown>>

/** How a section looks. The values are checked where they are drawn. */
export interface EstiloSeccion {
  readonly fondo?: 'tema' | 'color' | 'imagen' | 'video'
  readonly fondo_color?: string
  readonly fondo_imagen?: string
  readonly fondo_video?: string
  readonly capa_opacidad?: number
  readonly capa_color?: string
  readonly foco_x?: number
  readonly foco_y?: number
  /** The tone of the text: "claro" is light text. */
  readonly tono?: Tono
  readonly alto?: string
  readonly alineacion?: string
  readonly degradado?: boolean
}

export type Tono = 'claro' | 'oscuro'

export function esObjeto(valor: unknown): valor is Readonly<Record<string, unknown>> {
  return typeof valor === 'object' && valor !== null && !Array.isArray(valor)
}
