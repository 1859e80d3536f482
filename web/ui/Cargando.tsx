import { LoaderCircle } from 'lucide-react'
import type { ReactNode } from 'react'

/** The whole page waits: a spinner that appears only when the wait is felt. */
export function PaginaCargando() {
  return (
    <div role="status" aria-busy="true" aria-label="Cargando" className="grid min-h-dvh place-items-center">
      {/* Two elements, since each has room for one animation. The grey belongs to no restaurant yet. */}
      <div className="animate-tardar opacity-0">
        <LoaderCircle className="size-8 animate-spin text-muted-foreground" aria-hidden />
      </div>
    </div>
  )
}

/** A part of the page waits for something whose shape nobody knows yet; where it is known, take `Esqueleto`. */
export function Cargando({ children = 'Cargando…' }: { readonly children?: ReactNode }) {
  return (
    <p role="status" className="flex items-center justify-center gap-3 py-12 text-muted-foreground">
      <LoaderCircle aria-hidden className="size-5 animate-spin" />
      {children}
    </p>
  )
}
