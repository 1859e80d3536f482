/*
 * Shows the controls for choosing periods, each driven by state held here. The shortcut buttons
 * and both range pickers share one range, so a choice in any of them shows in the others, while
 * the month and the weekdays stand alone.
 */
import { useState } from 'react'
import { Apartado } from '@/app/muestra/Apartado.tsx'
import { BotonesPeriodo } from '@/core/fechas/BotonesPeriodo.tsx'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'
import { rangoMesActual } from '@/core/fechas/rangoMesActual.ts'
import { SelectorDiasSemana } from '@/core/fechas/SelectorDiasSemana.tsx'
import { SelectorRango } from '@/core/fechas/SelectorRango.tsx'
import { SelectorMesGastos } from '@/finance/gastos/SelectorMesGastos.tsx'
import { Campo } from '@/ui/Campo.tsx'

export function MuestraPeriodos() {
  // The function itself is passed, not its result, so React calls it once for the first render
  // instead of at every one.
  const [rango, setRango] = useState<RangoFechas>(rangoMesActual)
  // Year and month as text, with no day.
  const [mes, setMes] = useState('2025-11')
  // Counted the ISO way, with Monday as 1, these are Wednesday and Thursday.
  const [dias, setDias] = useState<readonly number[]>([3, 4])
  return (
    <Apartado titulo="Periodos">
      <div className="flex flex-wrap gap-2">
        <BotonesPeriodo
          periodos={[
            { valor: 'mes', etiqueta: 'Este mes' },
            { valor: 'hoy', etiqueta: 'Hoy' },
            { valor: 'ayer', etiqueta: 'Ayer' },
            { valor: '7', etiqueta: 'Últimos 7 días' },
          ]}
          valor={rango}
          onCambio={setRango}
        />
        <SelectorRango valor={rango} onCambio={setRango} />
        <SelectorRango valor={rango} onCambio={setRango} meses={1} breve="Fechas" />
      </div>
      <div className="grid items-start gap-5 sm:grid-cols-2">
        <Campo etiqueta="Mes">
          <SelectorMesGastos valor={mes} onCambio={setMes} />
        </Campo>
        <div className="grid gap-1.5">
          <p className="text-sm font-medium">Días dobles</p>
          <SelectorDiasSemana aria-label="Días dobles" por="iso" valor={dias} onCambio={setDias} />
        </div>
      </div>
    </Apartado>
  )
}
