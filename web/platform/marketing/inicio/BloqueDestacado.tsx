/*
 * Lays out one feature as text beside a picture, in a single column until `lg` and in two from
 * there. The text comes first in the markup either way, as `invertir` changes only the visual
 * order.
 */
import { clsx } from 'clsx'
import type { ReactNode } from 'react'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { EtiquetaPildora } from '@/platform/marketing/bloques/EtiquetaPildora.tsx'
import { ListaPalomeada } from '@/platform/marketing/inicio/ListaPalomeada.tsx'

interface BloqueDestacadoProps {
  readonly etiqueta: string
  readonly titulo: string
  /**
   * Rendered inside a paragraph, so it may hold text and inline elements but no block ones.
   */
  readonly texto: ReactNode
  readonly puntos: readonly string[]
  readonly visual: ReactNode
  /** Puts the picture first where both stand side by side. */
  readonly invertir?: boolean
  /**
   * Hides the picture below `md`. Between `md` and `lg` it shows under the text, since the second
   * column starts only at `lg`.
   */
  readonly visualSoloEscritorio?: boolean
}

export function BloqueDestacado({
  etiqueta,
  titulo,
  texto,
  puntos,
  visual,
  invertir = false,
  visualSoloEscritorio = false,
}: BloqueDestacadoProps) {
  return (
    <div className="grid items-center gap-12 lg:grid-cols-2 lg:gap-20">
      <AparecerAlDesplazar>
        <EtiquetaPildora>{etiqueta}</EtiquetaPildora>
        <h2 className="rotulo mt-5">{titulo}</h2>
        <p className="mt-6 max-w-[54ch] text-lg text-muted-foreground leading-relaxed">{texto}</p>
        <ListaPalomeada
          puntos={puntos}
          className="mt-8 border-border border-t pt-7 font-medium max-sm:hidden sm:grid-cols-2"
        />
      </AparecerAlDesplazar>
      <AparecerAlDesplazar
        delay={120}
        className={clsx(invertir && 'lg:-order-1', visualSoloEscritorio && 'max-md:hidden')}
      >
        {visual}
      </AparecerAlDesplazar>
    </div>
  )
}
