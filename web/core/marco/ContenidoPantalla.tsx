/*
 * Renders the main region under a shared id; the negative `tabIndex` lets it take focus without
 * becoming a tab stop.
 */
import type { ReactNode } from 'react'
import { useLlegada } from '@/core/marco/useLlegada.ts'
import { CONTENIDO } from '@/ui/SaltarAlContenido.tsx'

/** The screen within its frame. */
export function ContenidoPantalla({ children }: { readonly children: ReactNode }) {
  useLlegada()
  return (
    <main id={CONTENIDO} tabIndex={-1} className="flex-1 px-4 py-5 md:px-6 md:py-6">
      {children}
    </main>
  )
}
