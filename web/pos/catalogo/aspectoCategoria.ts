import {
  CakeSlice,
  Cookie,
  CupSoda,
  Fish,
  Flame,
  type LucideIcon,
  Salad,
  Soup,
  Sparkles,
  Utensils,
  Wheat,
} from 'lucide-react'

interface Aspecto {
  readonly icono: LucideIcon
  readonly tinte: string
}

const ASPECTOS: Readonly<Record<string, Aspecto>> = {
  Entradas: { icono: Salad, tinte: 'text-emerald-600 dark:text-emerald-400' },
  'Rollos Naturales': { icono: Fish, tinte: 'text-sky-600 dark:text-sky-400' },
  'Rollos Empanizados': { icono: Cookie, tinte: 'text-amber-600 dark:text-amber-400' },
  'Rollos Especiales': { icono: Sparkles, tinte: 'text-violet-600 dark:text-violet-400' },
  'Rollos Horneados': { icono: Flame, tinte: 'text-orange-600 dark:text-orange-400' },
  Bebidas: { icono: CupSoda, tinte: 'text-cyan-600 dark:text-cyan-400' },
  Postres: { icono: CakeSlice, tinte: 'text-pink-600 dark:text-pink-400' },
  Arroces: { icono: Soup, tinte: 'text-yellow-700 dark:text-yellow-400' },
  Extras: { icono: Wheat, tinte: 'text-lime-700 dark:text-lime-400' },
}

const OTRA: Aspecto = { icono: Utensils, tinte: 'text-muted-foreground' }

/** An icon finds a category faster than its name; it is the same on its button and on its products. */
export function aspectoCategoria(nombre: string | undefined): Aspecto {
  return (nombre && Object.hasOwn(ASPECTOS, nombre) && ASPECTOS[nombre]) || OTRA
}
