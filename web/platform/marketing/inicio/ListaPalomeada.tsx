/*
 * Renders short texts as a list with a check mark before each. The text is also the React key, so
 * a list must not repeat one.
 */
import { clsx } from 'clsx'
import { Check } from 'lucide-react'

interface ListaPalomeadaProps {
  readonly puntos: readonly string[]
  /**
   * Added after the grid's own classes, for instance to set columns.
   */
  readonly className?: string
}

export function ListaPalomeada({ puntos, className }: ListaPalomeadaProps) {
  return (
    <ul className={clsx('grid gap-x-8 gap-y-4', className)}>
      {puntos.map((punto) => (
        <li key={punto} className="flex gap-3.5 leading-snug">
          <Check aria-hidden className="mt-0.5 size-5 shrink-0 text-enfasis" strokeWidth={3} />
          {punto}
        </li>
      ))}
    </ul>
  )
}
