/*
 * Lays out a centred message with an icon, a title, a text and the actions that the caller passes
 * as children.
 */
import { type LucideIcon, Sparkles } from 'lucide-react'
import type { ReactNode } from 'react'

interface TarjetaMensajeIAProps {
  readonly icono?: LucideIcon
  readonly titulo: string
  readonly texto: string
  /** What can be done now. */
  readonly children: ReactNode
}

/**
 * The icon is renamed with a capital because JSX would take a lowercase tag for an HTML element.
 */
export function TarjetaMensajeIA({
  icono: Icono = Sparkles,
  titulo,
  texto,
  children,
}: TarjetaMensajeIAProps) {
  // On a phone each direct child takes the full width, so actions should be passed unwrapped.
  return (
    <div className="mx-auto grid max-w-xl justify-items-center gap-4 py-6 text-center">
      <span className="grid size-14 place-items-center rounded-2xl bg-primary text-primary-foreground">
        <Icono aria-hidden className="size-7" />
      </span>
      <div className="grid gap-1.5">
        <h2 className="font-display text-xl font-semibold text-balance">{titulo}</h2>
        <p className="text-pretty text-muted-foreground">{texto}</p>
      </div>
      <div className="flex flex-wrap justify-center gap-2 max-sm:w-full max-sm:*:w-full">{children}</div>
    </div>
  )
}
