/*
 * Pairs each of the three channel flags of a promotion with its Spanish label and its icon, as one
 * fixed, read-only list.
 */
import { Bike, type LucideIcon, ShoppingBag, Store } from 'lucide-react'

interface Canal {
  readonly campo: 'valid_dine_in' | 'valid_delivery' | 'valid_pickup'
  readonly etiqueta: string
  readonly icono: LucideIcon
}

/** Where a promotion may hold. */
export const CANALES: readonly Canal[] = [
  { campo: 'valid_dine_in', etiqueta: 'Sucursal', icono: Store },
  { campo: 'valid_delivery', etiqueta: 'Delivery', icono: Bike },
  { campo: 'valid_pickup', etiqueta: 'Recoger', icono: ShoppingBag },
]
