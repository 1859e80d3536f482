import {
  CupSoda,
  Drumstick,
  Fish,
  Flame,
  IceCreamBowl,
  type LucideIcon,
  Plus,
  Salad,
  Soup,
  Sparkles,
  Star,
  UtensilsCrossed,
} from 'lucide-react'

/** The first whose word stands in the category's name decides. */
const ICONOS: readonly (readonly [palabras: readonly string[], icono: LucideIcon])[] = [
  [['entrada'], Soup],
  [['arroz', 'arroces', 'yakimeshi'], Salad],
  [['natural'], Fish],
  [['yummy'], Sparkles],
  [['empaniz'], Drumstick],
  [['especial'], Star],
  [['horne'], Flame],
  [['bebida'], CupSoda],
  [['postre'], IceCreamBowl],
  [['extra'], Plus],
  [['roll', 'sushi'], Fish],
]

export function iconoCategoria(nombre: string): LucideIcon {
  const texto = nombre.toLowerCase()
  return (
    ICONOS.find(([palabras]) => palabras.some((palabra) => texto.includes(palabra)))?.[1] ?? UtensilsCrossed
  )
}
