/*
 * Draws the heading of a section: an optional pill, the title and an optional paragraph, which
 * slide in together as one block. Two flags, both off by default, choose centring and the colours
 * for a dark background.
 */
import { clsx } from 'clsx'
import { AparecerAlDesplazar } from '@/platform/marketing/bloques/AparecerAlDesplazar.tsx'
import { EtiquetaPildora } from '@/platform/marketing/bloques/EtiquetaPildora.tsx'

interface EncabezadoSeccionProps {
  readonly etiqueta?: string
  readonly titulo: string
  readonly texto?: string
  readonly centro?: boolean
  /** On a dark background. */
  readonly oscuro?: boolean
}

export function EncabezadoSeccion({
  etiqueta,
  titulo,
  texto,
  centro = false,
  oscuro = false,
}: EncabezadoSeccionProps) {
  // Centring the text is not enough for the paragraph: it is narrower than the block, at most
  // 58ch, so it needs its own mx-auto to stand in the middle.
  return (
    <AparecerAlDesplazar className={clsx('max-w-3xl', centro && 'mx-auto text-center')}>
      {etiqueta && <EtiquetaPildora oscuro={oscuro}>{etiqueta}</EtiquetaPildora>}
      <h2 className={clsx('rotulo mt-5', oscuro ? 'text-white' : 'text-noche')}>{titulo}</h2>
      {texto && (
        <p
          className={clsx(
            'mt-4 max-w-[58ch] text-lg leading-relaxed',
            centro && 'mx-auto',
            oscuro ? 'text-white/75' : 'text-muted-foreground',
          )}
        >
          {texto}
        </p>
      )}
    </AparecerAlDesplazar>
  )
}
