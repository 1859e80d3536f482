/*
 * Draws one numbered step of a list: a disc, a title and, where given, the content below. `estado`
 * alone decides the look, so the caller works out how far the domain has come. It renders an `li`,
 * so it belongs inside a list.
 */
import { Check, LoaderCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import type { EstadoPaso } from '@/builder/dominios/estadoDominio.ts'
import { unirClases } from '@/ui/unirClases.ts'

interface PasoDominioProps {
  readonly numero: number
  readonly titulo: string
  readonly estado: EstadoPaso
  readonly children?: ReactNode
}

/**
 * The Record type asks for a colour for each state, so a new EstadoPaso does not compile until it
 * has one here.
 */
const DISCOS: Readonly<Record<EstadoPaso, string>> = {
  listo: 'bg-success/12 text-success',
  actual: 'bg-primary text-primary-foreground inset-ring inset-ring-orilla',
  esperando: 'bg-muted text-foreground',
  pendiente: 'bg-muted text-muted-foreground',
}

/** A step on the way to a connected domain. */
export function PasoDominio({ numero, titulo, estado, children }: PasoDominioProps) {
  // The disc is hidden from screen readers, since a tick or a spinner replaces the number in two
  // of the states; the hidden "Paso" text in the title says the number in all of them.
  return (
    <li className="grid grid-cols-[1.75rem_minmax(0,1fr)] gap-x-3 gap-y-3">
      <span
        aria-hidden
        className={unirClases(
          'grid size-7 place-items-center rounded-full text-sm font-semibold tabular-nums [&_svg]:size-4',
          DISCOS[estado],
        )}
      >
        {estado === 'listo' ? (
          <Check />
        ) : estado === 'esperando' ? (
          <LoaderCircle className="animate-spin" />
        ) : (
          numero
        )}
      </span>
      <h3
        className={unirClases(
          'self-center text-sm font-medium break-words',
          estado === 'pendiente' && 'text-muted-foreground',
        )}
      >
        <span className="sr-only">Paso {numero}: </span>
        {titulo}
      </h3>
      {children && (
        <div className="grid grid-cols-1 gap-3 text-sm max-sm:col-span-2 sm:col-start-2">{children}</div>
      )}
    </li>
  )
}
