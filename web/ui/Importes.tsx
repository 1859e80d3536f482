/*
 * Lays out amounts as a description list: the list sets the gaps and the digits of equal width,
 * and the rows inside it pair a name with its figure.
 */
import type { ComponentProps, ReactNode } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

/** Amounts below one another, each an `Importe`. */
export function Importes({ className, ...resto }: ComponentProps<'dl'>) {
  return <dl className={unirClases('grid gap-1.5 text-sm tabular-nums', className)} {...resto} />
}

interface ImporteProps {
  readonly nombre: ReactNode
  /**
   * Text that is ready to show: nothing here adds or rounds, so the total comes from the caller
   * too.
   */
  readonly monto: string
  /** Whether this is the total of the others. */
  readonly destacado?: boolean
  readonly className?: string
}

export function Importe({ nombre, monto, destacado, className }: ImporteProps) {
  return (
    <div
      className={unirClases(
        'flex items-baseline justify-between gap-3 max-[17rem]:flex-wrap',
        destacado && 'border-t pt-2 text-base font-semibold',
        className,
      )}
    >
      <dt>{nombre}</dt>
      <dd className="ml-auto whitespace-nowrap">{monto}</dd>
    </div>
  )
}
