import { createContext, use } from 'react'
import type { Agregado, CartLine, PlatilloPedido } from '@/site/carrito/Carrito.ts'

export interface ValorCarrito {
  readonly items: readonly CartLine[]
  /** Units, not lines. */
  readonly count: number
  readonly subtotal: number
  /** Adds units and opens the cart. A dish has a protein or is put together, never both. */
  readonly add: (
    product: Agregado['product'],
    quantity?: number,
    notes?: string,
    protein?: Agregado['protein'],
    armado?: Agregado['armado'],
  ) => void
  readonly setQty: (lineId: string, quantity: number) => void
  /** Says what lines cost by now, by their `lineId`. Gives those that had another price. */
  readonly setPrices: (precios: ReadonlyMap<string, number>) => readonly CartLine[]
  readonly remove: (lineId: string) => void
  readonly clear: () => void
  /** Takes out what was ordered, and leaves what was added since. */
  readonly removeOrdered: (pedidos: readonly PlatilloPedido[]) => void
  /** Whether the cart lies open over the page. */
  readonly open: boolean
  readonly setOpen: (open: boolean) => void
}

export const ContextoCarrito = createContext<ValorCarrito | null>(null)

/** What the visitor is about to order. */
export function useCart(): ValorCarrito {
  const valor = use(ContextoCarrito)
  if (!valor) throw new Error('useCart must be used within CartProvider')
  return valor
}
