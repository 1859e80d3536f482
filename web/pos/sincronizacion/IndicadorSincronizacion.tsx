import { Check, CloudOff, RefreshCw, TriangleAlert } from 'lucide-react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { horaDelEquipo } from '@/core/fechas/horaDelEquipo.ts'
import { etiquetaSincronizacion } from '@/pos/sincronizacion/operacionesPorSubir.ts'
import { Button } from '@/ui/Button.tsx'
import { Sugerencia } from '@/ui/Sugerencia.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface IndicadorSincronizacionProps {
  readonly pendientes: number
  readonly porResolver: number
  readonly enLinea: boolean
  readonly onClick: () => void
}

/** Whether everything that was sold has reached the backend. */
export function IndicadorSincronizacion({
  pendientes,
  porResolver,
  enLinea,
  onClick,
}: IndicadorSincronizacionProps) {
  const { ultimaVezEnLinea } = useConexion()
  if (enLinea && pendientes + porResolver === 0) {
    return (
      <span
        title="Todo sincronizado"
        className="hidden items-center gap-1.5 text-xs whitespace-nowrap text-muted-foreground lg:inline-flex"
      >
        <Check aria-hidden className="size-3.5" />
        Sincronizado
      </span>
    )
  }
  const desde = !enLinea && ultimaVezEnLinea ? ` desde ${horaDelEquipo(ultimaVezEnLinea)}` : ''
  const Icono = porResolver > 0 ? TriangleAlert : enLinea ? RefreshCw : CloudOff
  return (
    <Sugerencia texto={`Sincronización: lo que se capturó sin internet${desde}`}>
      <Button
        variant="outline"
        onClick={onClick}
        className={unirClases(
          'px-3 text-xs tabular-nums max-lg:min-w-11 max-lg:gap-1 max-lg:px-1.5',
          porResolver > 0
            ? 'border-destructive/50 text-destructive hover:bg-destructive/12'
            : 'border-warning/50 text-warning hover:bg-warning/12',
        )}
      >
        <Icono aria-hidden />
        {/* On a phone or an upright tablet the till's other buttons need the room: a second row would push all down. */}
        {pendientes + porResolver > 0 && (
          <span aria-hidden className="lg:hidden">
            {pendientes + porResolver}
          </span>
        )}
        <span className="max-lg:sr-only">
          {etiquetaSincronizacion(pendientes, porResolver)}
          {pendientes + porResolver === 0 && desde}
        </span>
      </Button>
    </Sugerencia>
  )
}
