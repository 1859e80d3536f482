/*
 * Sets an icon, a title and a text under a top line, with every colour chosen by `oscuro`.
 */
import { clsx } from 'clsx'
import type { LucideIcon } from 'lucide-react'

interface PuntoFuerteProps {
  readonly icono: LucideIcon
  readonly titulo: string
  readonly texto: string
  /**
   * The caller picks the heading level that fits its page. It is renamed `Titulo` on arrival
   * because JSX takes a lowercase name for a literal HTML tag.
   */
  readonly nivel?: 'h2' | 'h3'
  /** On a dark background. */
  readonly oscuro?: boolean
}

/** One thing that speaks for the product, under a line of its own. */
export function PuntoFuerte({ icono: Icono, titulo, texto, nivel: Titulo = 'h3', oscuro }: PuntoFuerteProps) {
  return (
    <div className={clsx('pt-6', oscuro ? 'border-white/20 border-t' : 'border-noche border-t-2')}>
      <Icono
        aria-hidden
        className={clsx('size-8', oscuro ? 'text-brasa' : 'text-enfasis')}
        strokeWidth={1.75}
      />
      <Titulo className={clsx('rotulo-chico mt-5', !oscuro && 'text-noche')}>{titulo}</Titulo>
      <p className={clsx('mt-2.5 leading-relaxed', oscuro ? 'text-white/75' : 'text-muted-foreground')}>
        {texto}
      </p>
    </div>
  )
}
