/*
 * Chooses a site's look and its light or dark mode from the tone and the kitchen, and keeps the
 * colours of each look. An elegant tone decides alone; otherwise the kitchen's words run through
 * an ordered list, with a modern, light look when nothing fits.
 */
import type { ColoresIA, EntradasIA } from '../../_comun/BorradorIA.ts'

interface Eleccion {
  /**
   * Tied to the keys of `COLORES`: a rule cannot name a look that has no colours.
   */
  readonly estilo: keyof typeof COLORES
  readonly modo: 'claro' | 'oscuro'
}

/** For who has no colours of his own: sites that all look the same would be nobody's. */
export const COLORES = {
  elegante: { primario: '#7a1f2b', secundario: '#1c1917', acento: '#a16207' },
  moderno: { primario: '#1f6b4a', secundario: '#1f2937', acento: '#c2410c' },
  casual: { primario: '#c0264b', secundario: '#3b1420', acento: '#b45309' },
  urbano: { primario: '#dc2626', secundario: '#18181b', acento: '#ca8a04' },
  tradicional: { primario: '#a63c12', secundario: '#1c1917', acento: '#15705d' },
  minimal: { primario: '#1f2937', secundario: '#111827', acento: '#b91c1c' },
} as const satisfies Readonly<Record<string, ColoresIA>>

/** Words of a kitchen and the look that goes with it; the first that fits. */
const POR_COCINA: readonly (readonly [RegExp, Eleccion])[] = [
  [/sushi|japon|ramen|nordic|poke|matcha/, { estilo: 'minimal', modo: 'claro' }],
  [
    /hamburg|alitas|burger|hot ?dog|street|cantina|cervec|\bbar\b|smash/,
    { estilo: 'urbano', modo: 'oscuro' },
  ],
  [/vino|bistro|fine|autor|frances|degustacion|cortes/, { estilo: 'elegante', modo: 'claro' }],
  [
    /taco|mexican|antojito|fonda|marisco|pozole|mole|birria|barbacoa|carnitas|oaxaq|yucate/,
    { estilo: 'tradicional', modo: 'claro' },
  ],
  [/postre|helad|pastel|paleta|pan|pizza|familiar|crepa|dona/, { estilo: 'casual', modo: 'claro' }],
  [/cafe|brunch|saludable|ensalada|vegan|fusion|jugo/, { estilo: 'moderno', modo: 'claro' }],
]

/**
 * The patterns are in small letters without accents, so the text is brought to that form first:
 * NFD parts "é" into "e" and a mark, which is then removed.
 */
export function estiloPara({ cocina = '', tono }: EntradasIA): Eleccion {
  if (tono === 'elegante') return { estilo: 'elegante', modo: 'claro' }
  const escrita = cocina
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
  // Order decides: "pizza vegana" fits two rules and becomes `casual`, the earlier one.
  return POR_COCINA.find(([palabras]) => palabras.test(escrita))?.[1] ?? { estilo: 'moderno', modo: 'claro' }
}
