import { Button } from '@/ui/Button.tsx'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'

interface BarraCambiosPendientesProps {
  /** There are changes that are not saved. */
  readonly visible: boolean
  readonly guardando: boolean
  readonly onGuardar: () => void
  readonly onDescartar: () => void
  /** Why the last attempt to save them failed. */
  readonly error?: string | null
}

/**
 * Saves or discards what was changed in the card at whose end it stands, and stays in sight while any of the card is.
 * Neither a reload nor the phone's back button takes the changes along unasked.
 */
export function BarraCambiosPendientes({
  visible,
  guardando,
  onGuardar,
  onDescartar,
  error,
}: BarraCambiosPendientesProps) {
  usePreguntarPorCambios(visible)
  if (!visible) return null
  return (
    <section
      aria-label="Cambios sin guardar"
      className="sticky bottom-[max(0.75rem,env(safe-area-inset-bottom))] z-10 flex flex-wrap items-center gap-x-4 gap-y-3 rounded-xl border bg-popover p-3 text-popover-foreground shadow-lg animate-aparecer sm:pl-4"
    >
      <div className="min-w-40 flex-1 text-sm">
        <p className="font-medium">Cambios sin guardar</p>
        {error && (
          <p role="alert" className="text-destructive">
            {error}
          </p>
        )}
      </div>
      <div className="grid grow grid-cols-2 gap-2 sm:grow-0">
        <Button variant="outline" disabled={guardando} onClick={onDescartar}>
          Descartar
        </Button>
        <Button ocupado={guardando} onClick={onGuardar}>
          Guardar
        </Button>
      </div>
    </section>
  )
}
