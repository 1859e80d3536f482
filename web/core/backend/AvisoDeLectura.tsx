import { CloudOff } from 'lucide-react'

/** Stands above data that may be old or missing, for as long as they cannot be read. */
export function AvisoDeLectura({ falla }: { readonly falla: boolean }) {
  if (!falla) return null
  return (
    <p role="status" className="flex items-center gap-2 text-sm text-destructive">
      <CloudOff aria-hidden className="size-4 shrink-0" />
      No se pudo leer lo último del servidor. Se sigue intentando…
    </p>
  )
}
