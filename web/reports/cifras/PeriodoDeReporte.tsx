import type { ReactNode } from 'react'
import { BotonesPeriodo } from '@/core/fechas/BotonesPeriodo.tsx'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'
import type { Periodo } from '@/core/fechas/rangoDePeriodo.ts'
import { SelectorRango } from '@/core/fechas/SelectorRango.tsx'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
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
    // On a phone in one row that goes on past the edge: in several it would take the place of the first figures.
    <div
      ref={mostrarQueSigue}
      className="-m-1 flex min-w-0 gap-2 p-1 max-sm:overflow-x-auto max-sm:[scrollbar-width:none] sm:flex-wrap max-sm:[&>fieldset]:min-w-max"
    >
      <BotonesPeriodo periodos={periodos} valor={rango} onCambio={onRango} />
      <SelectorRango valor={rango} onCambio={onRango} meses={meses} breve={breve} />
      {children}
    </div>
  )
}
