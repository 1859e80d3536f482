import { LoaderCircle } from 'lucide-react'

/** Fills the page while there is nothing else to show yet. */
export function PantallaCargando() {
  return (
    <div
      role="status"
      aria-busy="true"
      aria-label="Cargando"
      className="flex min-h-dvh items-center justify-center bg-background"
    >
      <LoaderCircle aria-hidden className="size-8 animate-spin text-muted-foreground" />
    </div>
  )
}
