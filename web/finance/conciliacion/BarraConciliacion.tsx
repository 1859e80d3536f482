/*
 * Draws the controls above a comparison: the period selector, the time of the last sync and the
 * button that asks for a new one. The chosen period lives in the parent, which passes it in with
 * the matching dias and gets changes back through onPeriodo, while the busy state comes from
 * useSincronizar.
 */
import { RefreshCw } from 'lucide-react'
import {
  type DiasConciliados,
  opcionesPeriodo,
  type PeriodoConciliado,
} from '@/finance/conciliacion/periodos.ts'
import { useSincronizar } from '@/finance/conciliacion/useSincronizar.ts'
import { Button } from '@/ui/Button.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface BarraConciliacionProps {
  readonly periodo: PeriodoConciliado
  readonly onPeriodo: (periodo: PeriodoConciliado) => void
  readonly periodos: readonly PeriodoConciliado[]
  readonly dias: DiasConciliados
  readonly que: 'cobros' | 'cargos'
  /** What the button says, and what while it works. */
  readonly accion: string
  readonly enCurso: string
  /** When the service was last asked, in people's words. */
  readonly ultima: string | null
}

/** Which days are compared, and the way to have the service asked again. */
export function BarraConciliacion({
  periodo,
  onPeriodo,
  periodos,
  dias,
  que,
  accion,
  enCurso,
  ultima,
}: BarraConciliacionProps) {
  // The click passes dias.cuantos + 1, so a cuantos of 7 becomes 8. While ocupado is true the
  // button is disabled and shows enCurso in place of accion.
  const { ocupado, sincronizar } = useSincronizar(que)
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-3">
      <Selector
        aria-label="Periodo"
        valor={periodo}
        onCambio={onPeriodo}
        opciones={opcionesPeriodo(periodos)}
        className="w-48 max-sm:w-full"
      />
      <p className="grow text-sm text-muted-foreground">{ultima}</p>
      <Button
        variant="outline"
        disabled={ocupado}
        aria-busy={ocupado || undefined}
        onClick={() => void sincronizar(dias.cuantos + 1)}
        className="max-sm:w-full"
      >
        <RefreshCw aria-hidden className={ocupado ? 'animate-spin' : undefined} />
        {ocupado ? enCurso : accion}
      </Button>
    </div>
  )
}
