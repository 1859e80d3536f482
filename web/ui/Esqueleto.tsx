import { unirClases } from '@/ui/unirClases.ts'

/** Stands in the place and size of what is being loaded, so that nothing jumps when it arrives. */
export function Esqueleto({ className, alto }: { readonly className?: string; readonly alto?: number }) {
  return (
    <span
      aria-hidden
      style={{ height: alto }}
      className={unirClases('block animate-pulse rounded-lg bg-foreground/10', className)}
    />
  )
}
