/** The theme of a site, as the site's document holds it. Stored by people and older versions: anything may be missing. */
export interface TemaSitio {
  id: string
  /** "claro"; anything else is dark. */
  modo?: string
  colores: Partial<ColoresMarca>
  /** Ids of the font catalogue, in place of the style's own fonts. */
  tipografia?: { titulos?: string; texto?: string }
}

export interface ColoresMarca {
  primario: string
  secundario: string
  acento: string
}

export const COLORES_POR_OMISION: Readonly<ColoresMarca> = {
  primario: '#c2410c',
  secundario: '#1f2937',
  acento: '#f59e0b',
}

export function esTemaValido(valor: unknown): valor is TemaSitio {
  if (typeof valor !== 'object' || valor === null) return false
  const { id, colores } = valor as Partial<TemaSitio>
  return typeof id === 'string' && typeof colores === 'object' && colores !== null
}
