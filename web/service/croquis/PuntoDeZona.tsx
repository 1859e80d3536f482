import type { Zona } from '@/service/croquis/Zona.ts'
import { unirClases } from '@/ui/unirClases.ts'

/** Tells an area by its colour. */
export function PuntoDeZona({ zona }: { readonly zona: Zona | undefined }) {
  return <span aria-hidden className="size-3 rounded-full" style={{ backgroundColor: zona?.color }} />
}

interface EtiquetaZonaProps {
  readonly zona: Zona
  readonly className?: string
}

/** An area's name on its colour, dark enough for white letters. */
export function EtiquetaZona({ zona, className }: EtiquetaZonaProps) {
  return (
    <span
      className={unirClases('truncate rounded-md px-2 py-0.5 text-xs font-semibold text-white', className)}
      style={{ backgroundColor: `color-mix(in oklab, ${zona.color} 62%, black)` }}
    >
      {zona.name}
    </span>
  )
}
