import type { ReactNode } from 'react'

export function CartProvider({ children }: { readonly children: ReactNode }) {
  return children
}
