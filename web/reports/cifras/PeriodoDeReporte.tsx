import type { ReactNode } from 'react'
import { BotonesPeriodo } from '@/core/fechas/BotonesPeriodo.tsx'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'
import type { Periodo } from '@/core/fechas/rangoDePeriodo.ts'
import { SelectorRango } from '@/core/fechas/SelectorRango.tsx'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'

const PERIODOS: readonly OpcionDeSelector<Periodo>[] = [
  { valor: 'mes', etiqueta: 'Este mes' },
  { valor: 'hoy', etiqueta: 'Hoy' },
  { valor: 'ayer', etiqueta: 'Ayer' },
  { valor: '7', etiqueta: 'Últimos 7 días' },
]

interface PeriodoDeReporteProps {
  readonly rango: RangoFechas
  readonly onRango: (rango: RangoFechas) => void
  readonly periodos?: readonly OpcionDeSelector<Periodo>[]
  readonly meses?: 1 | 2
  readonly breve?: string
  /** What else decides what the report is about. */
  readonly children?: ReactNode
}

/** The days that a report is about. */
export function PeriodoDeReporte({
  rango,
  onRango,
  periodos = PERIODOS,
  meses,
  breve,
  children,
}: PeriodoDeReporteProps) {
  return (
    <div className="flex min-w-0 flex-wrap gap-2">
      <BotonesPeriodo periodos={periodos} valor={rango} onCambio={onRango} />
      <SelectorRango valor={rango} onCambio={onRango} meses={meses} breve={breve} />
      {children}
    </div>
  )
}
