import { useQuery } from '@tanstack/react-query'
import { Banknote, CalendarDays, CloudRain, type LucideIcon, Sparkles, TrendingDown } from 'lucide-react'
import { useMemo, useState } from 'react'
import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { puntoReferencia } from '@/core/empresa/sucursalActual.ts'
import { leerClima } from '@/reports/clima/leerClima.ts'
import type { VentaDeUnDia } from '@/reports/inteligencia/calcularIndicadores.ts'
import type { PeriodoDeInteligencia } from '@/reports/inteligencia/periodosDeInteligencia.ts'
import { seConoceElCalendario } from '@/reports/patrones/clasificarDia.ts'
import { completarDias } from '@/reports/patrones/completarDias.ts'
import { Button } from '@/ui/Button.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useTarea } from '@/ui/useTarea.ts'
import {
  type DiaDeVenta,
  type Patron,
  patronesVenta,
} from '../../../supabase/functions/_comun/patronesVenta.ts'

/** The service knows no further back. */
const DIAS_DE_CLIMA = 92
const DIAS_POR_EXPLICAR = 60
const HORA_MS = 60 * 60 * 1000
const SIN_CLIMA: Awaited<ReturnType<typeof leerClima>> = new Map()

interface PorQueVendimosAsiProps {
  readonly dias: readonly VentaDeUnDia[]
  readonly periodo: PeriodoDeInteligencia
}

/** What moved the sales: paydays, weekends, rain. */
export function PorQueVendimosAsi({ dias, periodo }: PorQueVendimosAsiProps) {
  const clima = useClimaReciente(Math.min(periodo.dias, DIAS_DE_CLIMA))
  const completos = useMemo(() => completarDias(dias, clima), [dias, clima])
  const patrones = useMemo(() => patronesVenta(completos), [completos])
  const { texto, explicando, explicarConIA } = useNarrativa()
  return (
    <Seccion
      titulo="¿Por qué vendimos así?"
      accion={
        <Button
          variant="outline"
          ocupado={explicando}
          onClick={() => explicarConIA(`los últimos ${periodo.etiqueta}`, completos)}
        >
          {!explicando && <Sparkles aria-hidden />}
          {explicando ? 'Analizando…' : 'Explicar con IA'}
        </Button>
      }
    >
      {patrones.length > 0 ? (
        <ul className="grid gap-x-6 gap-y-2.5 text-sm md:grid-cols-2">
          {patrones.map((patron) => (
            <RenglonPatron key={patron.icon} patron={patron} />
          ))}
        </ul>
      ) : (
        <p className="text-sm text-muted-foreground">
          Aún no hay suficientes días con datos para detectar patrones claros
          {seConoceElCalendario() && ' de quincena'}
          {clima.size > 0 && (seConoceElCalendario() ? ' o clima' : ' de clima')}.
        </p>
      )}
      <div aria-live="polite">
        {texto && (
          <section aria-label="Análisis" className="rounded-xl bg-muted px-4 py-3.5">
            <h3 className="mb-1 text-sm font-semibold">Análisis</h3>
            <p className="max-w-prose text-sm leading-relaxed text-pretty whitespace-pre-line">{texto}</p>
          </section>
        )}
      </div>
      <p className="text-xs text-muted-foreground">
        Toma en cuenta{' '}
        {seConoceElCalendario()
          ? 'la quincena (el 15 y fin de mes), fines de semana y días festivos'
          : 'los fines de semana'}
        {clima.size > 0 && ', la lluvia (clima real de la zona)'} y las promociones.
      </p>
    </Seccion>
  )
}

const iconos: Readonly<Record<Patron['icon'], LucideIcon>> = {
  pay: Banknote,
  wknd: CalendarDays,
  flaca: TrendingDown,
  rain: CloudRain,
}

function RenglonPatron({ patron: { icon, text, pct } }: { readonly patron: Patron }) {
  const Icono = iconos[icon]
  return (
    <li className="flex gap-2.5">
      <Icono
        aria-hidden
        className={unirClases('size-5 shrink-0', pct >= 0 ? 'text-success' : 'text-destructive')}
      />
      {text}
    </li>
  )
}

function useClimaReciente(dias: number) {
  const punto = puntoReferencia()
  const { data = SIN_CLIMA } = useQuery({
    queryKey: ['clima-reciente', dias, punto?.lat, punto?.lng],
    queryFn: () => leerClima('/v1/forecast', { past_days: dias, forecast_days: 1 }),
    staleTime: HORA_MS,
  })
  return data
}

/** The text stays until the next one is asked for, also when the period changes. */
function useNarrativa() {
  const [texto, setTexto] = useState('')

  const [explicando, explicarConIA] = useTarea(async (periodo: string, dias: readonly DiaDeVenta[]) => {
    setTexto('')
    const { datos, fallo } = await invocarFuncion<{ narrative?: string }>('sales-insight', {
      periodo,
      days: dias.slice(-DIAS_POR_EXPLICAR),
    })
    if (fallo) setTexto('No pude generar la explicación en este momento. Intenta de nuevo.')
    else setTexto(datos.narrative || 'No hay suficientes datos para explicar la tendencia.')
  })

  return { texto, explicando, explicarConIA }
}
