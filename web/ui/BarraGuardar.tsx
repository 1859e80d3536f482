import { Button } from '@/ui/Button.tsx'
import { usePreguntarPorCambios } from '@/ui/usePreguntarPorCambios.ts'

interface BarraGuardarProps {
  /** What the button says that saves: "Guardar marca". */
  readonly guardar: string
  readonly hayCambios: boolean
  readonly guardando: boolean
  readonly onDescartar: () => void
  /** Whether it can be saved as it is. */
  readonly sinCambios?: boolean
}

/** The foot of a long form, always in sight; its button submits the form, and it asks before changes are left behind. */
export function BarraGuardar({
  guardar,
  hayCambios,
  guardando,
  onDescartar,
  sinCambios = false,
}: BarraGuardarProps) {
  usePreguntarPorCambios(hayCambios, { descartar: onDescartar })
  return (
    <div className="sticky bottom-[max(0.75rem,env(safe-area-inset-bottom))] z-10 flex justify-end gap-2 rounded-xl border bg-popover p-3 shadow-lg *:max-sm:grow">
      {hayCambios && (
        <Button variant="outline" disabled={guardando} onClick={onDescartar}>
          Descartar
        </Button>
      )}
      <Button type="submit" ocupado={guardando} disabled={!hayCambios && !sinCambios}>
        {guardar}
      </Button>
    </div>
  )
}
