import type { ReactNode } from 'react'
import { Insignia, type TonoInsignia } from '@/ui/Insignia.tsx'

interface ChipEstadoProps {
  readonly tono: TonoInsignia
  readonly children: ReactNode
}

/** The state that something is in right now, with a dot to find it by among many. */
export function ChipEstado({ tono, children }: ChipEstadoProps) {
  return (
    <Insignia tono={tono} className="gap-1.5">
      <span aria-hidden className="size-1.5 rounded-full bg-current" />
      {children}
    </Insignia>
  )
}

export type EtiquetasDeEstado = Readonly<
  Record<string, { readonly etiqueta: string; readonly tono: TonoInsignia }>
>

interface ChipEstadoMapeadoProps {
  readonly estado: string | null | undefined
  readonly etiquetas: EtiquetasDeEstado
}

/** A stored state in people's words. One that nobody has named yet is shown as it is stored. */
export function ChipEstadoMapeado({ estado, etiquetas }: ChipEstadoMapeadoProps) {
  const conocido = Object.hasOwn(etiquetas, estado ?? '') ? etiquetas[estado ?? ''] : undefined
  return <ChipEstado tono={conocido?.tono ?? 'neutro'}>{conocido?.etiqueta ?? (estado || '—')}</ChipEstado>
}
