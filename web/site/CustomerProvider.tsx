import type { ReactNode } from 'react'

export function CustomerProvider({ children }: { readonly children: ReactNode }) {
  return children
}
