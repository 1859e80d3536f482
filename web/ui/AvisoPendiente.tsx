import { RotateCw, X } from 'lucide-react'
import { type ComponentType, useSyncExternalStore } from 'react'
import { createPortal } from 'react-dom'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Oyentes } from '@/ui/Oyentes.ts'

export interface AvisoPendienteProps {
  readonly texto: string
  readonly accion: string
  readonly ocupado?: boolean
  readonly onAccion: () => void
  readonly onDespues: () => void
}

/** A place in a screen's own bar, with the form that notices have there. */
interface Lugar {
  readonly elemento: HTMLElement
  readonly Forma: ComponentType<AvisoPendienteProps>
}

let lugar: Lugar | null = null
const oyentes = new Oyentes()

export function ofrecerLugar(nuevo: Lugar | null): void {
  lugar = nuevo
  oyentes.avisar()
}

/**
 * Something that can be done as soon as there is a quiet moment, such as loading a new version. It stands in the screen's
 * `LugarDePendientes`, and over the page where there is none.
 */
export function AvisoPendiente(aviso: AvisoPendienteProps) {
  const suyo = useSyncExternalStore(oyentes.suscribir, () => lugar)
  if (suyo) return createPortal(<suyo.Forma {...aviso} />, suyo.elemento)
  const { texto, accion, ocupado, onAccion, onDespues } = aviso
  return (
    <div
      role="status"
      // Taps go through the notice, except on its buttons: what lies below stays in reach.
      className="pointer-events-none fixed top-[max(0.75rem,env(safe-area-inset-top))] left-1/2 z-100 flex w-max max-w-[calc(100vw-1.5rem)] -translate-x-1/2 items-center gap-3 rounded-3xl border bg-popover py-1 pr-1 pl-4 text-sm text-popover-foreground shadow-lg animate-aparecer print:hidden"
    >
      {texto}
      <Button size="sm" className="pointer-events-auto rounded-full" ocupado={ocupado} onClick={onAccion}>
        {!ocupado && <RotateCw aria-hidden />}
        {accion}
      </Button>
      <BotonIcono
        icono={X}
        etiqueta="Cerrar aviso"
        onClick={onDespues}
        className="pointer-events-auto -ml-2 size-9 rounded-full"
      />
    </div>
  )
}
