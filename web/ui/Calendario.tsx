/*
 * Draws a react-day-picker calendar in Spanish with the house's classes and leaves the choosing of
 * days to the props its caller passes through. `hoy` is read at noon of the device's own zone: a
 * bare `2025-03-09` would be parsed as midnight UTC, which is still March 8 anywhere west of
 * Greenwich.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import type { ComponentProps } from 'react'
import { DayPicker } from 'react-day-picker'
import { es } from 'react-day-picker/locale'
import { unirClases } from '@/ui/unirClases.ts'

/**
 * Serves both ends of the month bar; any direction but `left`, a missing one included, gets the
 * right arrow.
 */
function Flecha({ orientation }: { readonly orientation?: 'up' | 'down' | 'left' | 'right' }) {
  return orientation === 'left' ? <ChevronLeft className="size-4" /> : <ChevronRight className="size-4" />
}

type CalendarioProps = ComponentProps<typeof DayPicker> & {
  /** The branch's day as `YYYY-MM-DD`; the device may stand in another zone, or be set to one. */
  readonly hoy: string
}

/**
 * `className` is joined with the defaults, while an entry of `classNames` replaces the default of
 * that key whole. `resto` is spread last, so a `components` or `locale` passed by a caller takes
 * the place of the one set here, `Flecha` included.
 */
export function Calendario({ hoy, className, classNames, ...resto }: CalendarioProps) {
  return (
    <DayPicker
      today={new Date(`${hoy}T12:00:00`)}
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
