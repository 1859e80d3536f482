import type { Hechos } from '../Hechos.ts'

interface Eleccion {
  readonly estilo: string
  readonly modo: 'claro' | 'oscuro'
}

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

export function estiloPara({ cocina = '', tono }: Hechos): Eleccion {
  if (tono === 'elegante') return { estilo: 'elegante', modo: 'claro' }
  const escrita = cocina
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
  return POR_COCINA.find(([palabras]) => palabras.test(escrita))?.[1] ?? { estilo: 'moderno', modo: 'claro' }
}
