/*
 * Lays out a card with a title, an optional control across from it, a description and whatever the
 * caller places below.
 */
import { type ReactNode, useId } from 'react'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface TarjetaAjustesProps {
  readonly titulo: string
  readonly descripcion: string
  /** Stands across from the title. */
  readonly accion?: ReactNode
  readonly children: ReactNode
}

/** Settings that belong together, with what they decide. */
export function TarjetaAjustes({ titulo, descripcion, accion, children }: TarjetaAjustesProps) {
  // Links the card to its heading, so that assistive technology reads the title as the card's
  // name. `useId` keeps it unique when several cards share a page.
  const id = useId()
  return (
    <Tarjeta aria-labelledby={id} className="@container grid min-w-0 gap-5">
      <div>
        <div className="flex min-h-7 items-center justify-between gap-4">
          <h3 id={id} className="font-semibold">
            {titulo}
          </h3>
          {accion}
        </div>
        <p className="mt-1 text-sm text-pretty text-muted-foreground">{descripcion}</p>
      </div>
      {children}
    </Tarjeta>
  )
}
