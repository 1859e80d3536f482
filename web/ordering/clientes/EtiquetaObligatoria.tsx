import type { ReactNode } from 'react'

/** The name of a field that must not stay empty. */
export function EtiquetaObligatoria({ children }: { readonly children: ReactNode }) {
  return (
    <>
      {children} <span className="text-destructive">*</span>
    </>
  )
}
