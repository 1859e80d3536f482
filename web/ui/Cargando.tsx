import { LoaderCircle } from 'lucide-react'

/** The whole page waits: a spinner that appears only when the wait is felt. */
export function PaginaCargando() {
  return (
    <div role="status" aria-busy="true" aria-label="Cargando" className="grid min-h-dvh place-items-center">
      <LoaderCircle className="size-8 animate-spin text-enfasis opacity-0 [animation:var(--animate-spin),var(--animate-tardar)]" />
    </div>
  )
}
