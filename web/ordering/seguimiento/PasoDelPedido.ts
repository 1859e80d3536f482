import type { LucideIcon } from 'lucide-react'

/** One step on an order's way to the customer. */
export interface PasoDelPedido {
  readonly clave: string
  readonly etiqueta: string
  readonly texto?: string
  readonly icono: LucideIcon
}
