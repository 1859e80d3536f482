/*
 * Puts an arrow after the text of an `Enlace`; the link carries `group`, so hovering anywhere on
 * it moves the arrow.
 */
import { clsx } from 'clsx'
import { ArrowRight } from 'lucide-react'
import { Enlace, type EnlaceProps } from '@/platform/marketing/bloques/Enlace.tsx'

/** The way on from a text. */
export function EnlaceConFlecha({ className, children, ...resto }: EnlaceProps) {
  // `className` is taken out of `resto`, so the later spread cannot undo the joined classes.
  return (
    <Enlace
      className={clsx(
        'group inline-flex min-h-11 items-center gap-2 font-semibold underline-offset-4 hover:underline',
        className,
      )}
      {...resto}
    >
      {children}
      <ArrowRight aria-hidden className="size-5 transition-transform group-hover:translate-x-1" />
    </Enlace>
  )
}
