import { mismosDias } from '@/core/fechas/mismosDias.ts'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'
import { type Periodo, rangoDePeriodo } from '@/core/fechas/rangoDePeriodo.ts'
import { Button } from '@/ui/Button.tsx'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'

interface BotonesPeriodoProps {
  readonly periodos: readonly OpcionDeSelector<Periodo>[]
  readonly valor: RangoFechas
  readonly onCambio: (rango: RangoFechas) => void
}

/** The periods that people ask for most, each a press away; the one in force is marked. */
export function BotonesPeriodo({ periodos, valor, onCambio }: BotonesPeriodoProps) {
  return (
    <fieldset aria-label="Periodo" className="flex min-w-0 flex-wrap gap-2">
      {periodos.map(({ valor: periodo, etiqueta }) => (
        <Button
          key={periodo}
          variant="outline"
          aria-pressed={mismosDias(rangoDePeriodo(periodo), valor)}
          onClick={() => onCambio(rangoDePeriodo(periodo))}
          className="px-3 aria-pressed:border-enfasis aria-pressed:text-enfasis"
        >
          {etiqueta}
        </Button>
      ))}
    </fieldset>
  )
}
