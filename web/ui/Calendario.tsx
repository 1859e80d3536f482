import { CalendarDays, ChevronLeft, ChevronRight } from 'lucide-react'
import { type ComponentProps, useId, useState } from 'react'
import { DayPicker } from 'react-day-picker'
import { es } from 'react-day-picker/locale'
import { useCampo } from '@/ui/Campo.tsx'
import { Emergente, EmergenteContenido, EmergenteDisparador } from '@/ui/Emergente.tsx'
import { estiloEntrada } from '@/ui/Entrada.tsx'
import { unirClases } from '@/ui/unirClases.ts'

function Flecha({ orientation }: { readonly orientation?: 'up' | 'down' | 'left' | 'right' }) {
  return orientation === 'left' ? <ChevronLeft className="size-4" /> : <ChevronRight className="size-4" />
}

interface ConHoy {
  /** The branch's day as `YYYY-MM-DD`; the device may stand in another zone, or be set to one. */
  readonly hoy: string
}

export function Calendario({
  hoy,
  className,
  classNames,
  ...resto
}: ConHoy & ComponentProps<typeof DayPicker>) {
  return (
    <DayPicker
      today={fechaDeTexto(hoy)}
      locale={es}
      className={unirClases('relative w-fit', className)}
      classNames={{
        months: 'flex flex-wrap gap-6',
        month_caption:
          'flex h-10 items-center justify-center font-display text-sm font-semibold first-letter:uppercase',
        nav: 'absolute inset-x-0 top-0 flex h-10 items-center justify-between',
        button_previous: 'grid size-10 place-items-center rounded-lg hover:bg-accent disabled:opacity-40',
        button_next: 'grid size-10 place-items-center rounded-lg hover:bg-accent disabled:opacity-40',
        weekday: 'size-10 text-xs font-medium text-muted-foreground',
        day: 'p-0 text-center text-sm tabular-nums',
        day_button: 'grid size-10 place-items-center rounded-lg hover:bg-accent disabled:opacity-40',
        today: '[&>button]:font-bold [&>button]:text-enfasis',
        selected:
          '[&>button]:!bg-primary [&>button]:!text-primary-foreground [&>button]:inset-ring [&>button]:inset-ring-orilla',
        // The days between count as selected too: the doubled & makes these styles win over theirs.
        range_middle:
          '[&&>button]:!bg-accent [&&>button]:!text-accent-foreground [&&>button]:inset-ring-transparent [&>button]:rounded-none',
        outside: 'text-muted-foreground',
        ...classNames,
      }}
      components={{ Chevron: Flecha }}
      {...resto}
    />
  )
}

interface SelectorFechaProps extends ConHoy {
  /** A calendar day as `YYYY-MM-DD`: no time and no zone that could move it. */
  readonly valor: string | null
  readonly onCambio: (valor: string) => void
  readonly placeholder?: string
  readonly className?: string
}

const textoDeDia = new Intl.DateTimeFormat('es-MX', { day: 'numeric', month: 'short', year: 'numeric' })

export function SelectorFecha({
  hoy,
  valor,
  onCambio,
  placeholder = 'Elige un día',
  className,
}: SelectorFechaProps) {
  const [abierto, setAbierto] = useState(false)
  const campo = useCampo()
  const idTexto = useId()
  const dia = valor ? fechaDeTexto(valor) : undefined
  return (
    <Emergente open={abierto} onOpenChange={setAbierto}>
      <EmergenteDisparador asChild>
        <button
          type="button"
          {...campo}
          // A label alone would keep the chosen day from being read.
          aria-labelledby={campo && `${campo.id}-etiqueta ${idTexto}`}
          className={unirClases(
            estiloEntrada,
            'flex h-11 items-center justify-between gap-2 text-left',
            !dia && 'text-muted-foreground',
            className,
          )}
        >
          <span id={idTexto}>{dia ? textoDeDia.format(dia) : placeholder}</span>
          <CalendarDays className="size-4 shrink-0 text-muted-foreground" aria-hidden />
        </button>
      </EmergenteDisparador>
      <EmergenteContenido align="start" className="w-auto">
        <Calendario
          hoy={hoy}
          mode="single"
          required
          selected={dia}
          defaultMonth={dia}
          onSelect={(elegido) => {
            onCambio(textoDeFecha(elegido))
            setAbierto(false)
          }}
        />
      </EmergenteContenido>
    </Emergente>
  )
}

function fechaDeTexto(dia: string): Date {
  return new Date(`${dia}T12:00:00`)
}

function textoDeFecha(fecha: Date): string {
  const dos = (numero: number) => String(numero).padStart(2, '0')
  return `${fecha.getFullYear()}-${dos(fecha.getMonth() + 1)}-${dos(fecha.getDate())}`
}
