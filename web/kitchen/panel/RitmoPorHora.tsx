/*
 * Draws the day's rounds as a row of bars, one for each hour given, scaled against the busiest of
 * them.
 */
import type { DatosPanel } from '@/kitchen/panel/DatosPanel.ts'

/** How many rounds came in each hour, and how long they took. */
export function RitmoPorHora({ horas }: { readonly horas: DatosPanel['por_hora'] }) {
  // Leaving early also protects the next step, since Math.max with no arguments gives -Infinity.
  if (horas.length === 0) return <p className="py-6 text-sm text-muted-foreground">Sin datos.</p>
  // The busiest hour sets the scale and its bar takes 65% of the height, leaving room for the
  // count above and the labels below. If it had 20 rounds, an hour with 10 gets (10 / 20) * 65 =
  // 32.5%.
  const mayor = Math.max(...horas.map(({ comandas }) => comandas))
  return (
    <ol className="flex h-52 items-end gap-1 overflow-x-auto text-center text-xs tabular-nums">
      {horas.map(({ hora, comandas, promedio_min }) => (
        <li
          key={hora}
          title={promedio_min === null ? undefined : `${Math.round(promedio_min)} min en promedio`}
          className="flex h-full max-w-20 min-w-9 flex-1 flex-col justify-end gap-1"
        >
          <span className="font-semibold">{comandas}</span>
          <span
            aria-hidden
            className="rounded-t-md bg-chart-1 forced-color-adjust-none"
            style={{ height: `${(comandas / mayor) * 65}%` }}
          />
          <span className="text-muted-foreground">
            <span className="block text-foreground">{hora}:00</span>
            {promedio_min === null ? '—' : `${Math.round(promedio_min)} min`}
          </span>
        </li>
      ))}
    </ol>
  )
}
