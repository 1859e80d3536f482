import { CalendarDays } from 'lucide-react'
import { etiquetaRango } from '@/core/fechas/etiquetaRango.ts'
import { fechaHoyEnZona } from '@/core/fechas/fechaHoyEnZona.ts'
import type { RangoFechas } from '@/core/fechas/RangoFechas.ts'
import { Button } from '@/ui/Button.tsx'
import { Calendario } from '@/ui/Calendario.tsx'
import { Emergente, EmergenteContenido, EmergenteDisparador } from '@/ui/Emergente.tsx'
import { useMovil } from '@/ui/useMovil.ts'

interface SelectorRangoProps {
  readonly valor: RangoFechas
  readonly onCambio: (rango: RangoFechas) => void
  /** How many months the calendar shows side by side, where there is room. */
  readonly meses?: 1 | 2
  /** What the button says on a phone in place of the days. */
  readonly breve?: string
  readonly className?: string
}

/** Any days in a row, chosen in a calendar: the first press begins a new range, the second ends it. */
export function SelectorRango({ valor, onCambio, meses = 2, breve, className }: SelectorRangoProps) {
  const movil = useMovil()
  const etiqueta = etiquetaRango(valor)
  return (
    <Emergente>
      <EmergenteDisparador asChild>
        <Button variant="outline" aria-label={`Fechas: ${etiqueta}`} className={className}>
          <CalendarDays aria-hidden className="text-muted-foreground" />
          {(movil && breve) || etiqueta}
        </Button>
      </EmergenteDisparador>
      <EmergenteContenido align="start" className="w-auto">
        <Calendario
          hoy={fechaHoyEnZona()}
          mode="range"
          resetOnSelect
          numberOfMonths={movil ? 1 : meses}
          defaultMonth={valor.from}
          selected={{ from: valor.from, to: valor.to }}
          onSelect={(rango) => onCambio(rango ?? { from: undefined })}
        />
      </EmergenteContenido>
    </Emergente>
  )
}
