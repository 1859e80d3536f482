/*
 * Draws the card for one guide step entirely from its props and keeps no state of its own. The
 * buttons just call back, so moving through the guide or closing it is the caller's work. React
 * calls the focus ref when the card is mounted or removed, not at each redraw, because it is the
 * same function every time. A later step therefore gets the focus only if the caller mounts a new
 * card for it.
 */
import { X } from 'lucide-react'
import type { ContextoGuia, PasoGuia } from '@/site/guia/Guia.ts'
import { type Caja, ubicarTarjetaGuia } from '@/site/guia/ubicarTarjetaGuia.ts'

interface TarjetaPasoGuiaProps {
  readonly paso: PasoGuia
  readonly contexto: ContextoGuia
  /** What the card explains; in the middle of the window without it. */
  readonly caja: Caja | null
  /**
   * Counts from 1: step 1 of 4 fills a quarter of the bar, and when it equals the total the main
   * button reads "Terminar".
   */
  readonly numero: number
  readonly total: number
  /**
   * Left out where there is no way back; the "Anterior" button is then not drawn.
   */
  readonly onAnterior?: (() => void) | undefined
  readonly onSiguiente: () => void
  readonly onCerrar: () => void
}

/** Each card takes the focus, so that a screen reader reads it. */
const enfocar = (tarjeta: HTMLElement | null) => tarjeta?.focus({ preventScroll: true })

/** Explains one step. Its text is short: a card that is higher than 190 pixels would leave a small window. */
export function TarjetaPasoGuia({
  paso: { icono: Icono, titulo, texto },
  contexto,
  caja,
  numero,
  total,
  onAnterior,
  onSiguiente,
  onCerrar,
}: TarjetaPasoGuiaProps) {
  // Read at each render, together with the box. Nothing here listens for a resize, so the card
  // takes a new place only when it is drawn again.
  const { innerWidth: ancho, innerHeight: alto } = window
  return (
    <div
      ref={enfocar}
      tabIndex={-1}
      style={ubicarTarjetaGuia(caja, { ancho, alto })}
      className="fixed animate-[sitio-llegar_0.2s_ease-out] rounded-2xl bg-popover p-4 text-popover-foreground shadow-2xl outline-none"
    >
      <h2 className="sitio-h flex items-center gap-2.5 pr-10 text-lg">
        <Icono aria-hidden className="size-5 shrink-0 text-enfasis" />
        {titulo}
      </h2>
      <p className="mt-2 text-sm/snug text-pretty text-muted-foreground">
        {typeof texto === 'string' ? texto : texto(contexto)}
      </p>
      <div aria-hidden className="mt-3 h-1 overflow-hidden rounded-full bg-muted">
        <div className="h-full rounded-full bg-enfasis" style={{ width: `${(numero / total) * 100}%` }} />
      </div>
      <div className="mt-2 flex items-center gap-2">
        <span className="mr-auto text-sm text-muted-foreground tabular-nums">
          {numero}/{total}
        </span>
        {onAnterior && (
          <button type="button" onClick={onAnterior} className="min-h-11 px-3 text-sm font-semibold">
            Anterior
          </button>
        )}
        <button
          type="button"
          onClick={onSiguiente}
          className="sitio-btn sitio-btn-primario min-h-11 px-5 text-sm"
        >
          {numero === total ? 'Terminar' : 'Siguiente'}
        </button>
      </div>
      <button
        type="button"
        aria-label="Cerrar guía"
        onClick={onCerrar}
        className="absolute top-1 right-1 grid size-11 place-items-center text-muted-foreground hover:text-foreground"
      >
        <X aria-hidden className="size-5" />
      </button>
    </div>
  )
}
