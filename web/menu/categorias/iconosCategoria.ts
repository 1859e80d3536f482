/*
 * Maps the icon names stored with categories to the icons that are drawn, for the list and for the
 * form.
 */
import { Beef, CakeSlice, Coffee, type LucideIcon, Soup, Utensils } from 'lucide-react'

interface IconoCategoria {
  /** The icon's name as it is stored. */
  readonly clave: string
  readonly etiqueta: string
  readonly icono: LucideIcon
}

/**
 * The form offers them in this order. Renaming a `clave` would leave the categories stored with it
 * on the fallback icon.
 */
export const ICONOS_CATEGORIA: readonly IconoCategoria[] = [
  { clave: 'coffee', etiqueta: 'Bebidas', icono: Coffee },
  { clave: 'soup', etiqueta: 'Sopas/Entradas', icono: Soup },
  { clave: 'beef', etiqueta: 'Carnes', icono: Beef },
  { clave: 'cake', etiqueta: 'Postres', icono: CakeSlice },
  { clave: 'utensils', etiqueta: 'General', icono: Utensils },
]

/**
 * Null and names that are not in the list get the general icon, so there is something to draw in
 * any case.
 */
export function iconoDeCategoria(clave: string | null): LucideIcon {
  return ICONOS_CATEGORIA.find((icono) => icono.clave === clave)?.icono ?? Utensils
}
