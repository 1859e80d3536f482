import { type KeyboardEvent, type ReactNode, useEffect, useRef } from 'react'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'

interface CapaCompletaProps {
  readonly etiqueta: string
  /** Called for the Escape key and the phone's back button too. */
  readonly onCerrar: () => void
  readonly children: ReactNode
}

/**
 * Takes the whole window. Unlike a dialog it can be drawn, hidden, before anybody opens it, and changes nothing of the
 * page below, so that it is there at once on a slow phone. That page has to be put away with `PaginaDebajo`.
 */
export function CapaCompleta({ etiqueta, onCerrar, children }: CapaCompletaProps) {
  const capa = useRef<HTMLDivElement>(null)
  useCerrarConAtras(onCerrar)
  useEffect(() => capa.current?.focus({ preventScroll: true }), [])

  function alTeclear({ key, defaultPrevented }: KeyboardEvent): void {
    // What lies above this layer, or a field in it, may have had its own use for the key.
    if (key === 'Escape' && !defaultPrevented) onCerrar()
  }
  return (
    <div
      ref={capa}
      role="dialog"
      aria-modal
      aria-label={etiqueta}
      tabIndex={-1}
      onKeyDown={alTeclear}
      className="fixed inset-0 z-40 flex flex-col bg-background text-foreground outline-none"
    >
      {children}
    </div>
  )
}
