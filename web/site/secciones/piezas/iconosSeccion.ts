/*
 * Turns an icon name stored in a section into a lucide-react component, with Sparkles standing in
 * for a name that the table does not hold.
 */
import {
  Award,
  Beef,
  Bike,
  ChefHat,
  Clock,
  Coffee,
  Fish,
  Flame,
  Heart,
  IceCream,
  Leaf,
  type LucideIcon,
  MapPin,
  Pizza,
  Salad,
  ShieldCheck,
  Smile,
  Soup,
  Sparkles,
  Star,
  Store,
  Truck,
  Users,
  Utensils,
  Wine,
} from 'lucide-react'
import type { ICONOS_SITIO } from '@/core/tema/iconosSitio.ts'

/**
 * The Record type makes the compiler ask for a glyph for each name in ICONOS_SITIO.
 */
const GLIFOS: Readonly<Record<(typeof ICONOS_SITIO)[number], LucideIcon>> = {
  ChefHat,
  Clock,
  Bike,
  Leaf,
  Flame,
  Heart,
  Star,
  Sparkles,
  Utensils,
  Coffee,
  Wine,
  Fish,
  Beef,
  Salad,
  IceCream,
  Pizza,
  Soup,
  Users,
  MapPin,
  Award,
  ShieldCheck,
  Truck,
  Store,
  Smile,
}

/** The drawing of an icon that a section names. */
export function glifoDe(nombre: unknown): LucideIcon {
  // Object.hasOwn keeps inherited keys such as 'toString' from passing as icons.
  return typeof nombre === 'string' && Object.hasOwn(GLIFOS, nombre)
    ? GLIFOS[nombre as keyof typeof GLIFOS]
    : Sparkles
}
