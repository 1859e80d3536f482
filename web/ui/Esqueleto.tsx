import { unirClases } from '@/ui/unirClases.ts'

/** Stands in the place and size of what is being loaded, so that nothing jumps when it arrives. */
export function Esqueleto({ className }: { readonly className?: string }) {
  return (
    <span aria-hidden className={unirClases('block animate-pulse rounded-lg bg-foreground/10', className)} />
  )
}
