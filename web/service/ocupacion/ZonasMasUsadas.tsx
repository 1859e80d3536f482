import { TrendingUp } from 'lucide-react'
import type { OcupacionZona } from '@/service/ocupacion/ocupacionDeMesas.ts'

/** What part of the table orders each area had. */
export function ZonasMasUsadas({ areas }: { readonly areas: readonly OcupacionZona[] }) {
  if (areas.length === 0) return null
  return (
    <p
      title="Parte de los pedidos de mesa de los últimos 30 días"
      className="flex flex-wrap items-center gap-x-4 gap-y-1 text-sm text-muted-foreground tabular-nums"
    >
      {areas.map(({ name, percentage }, lugar) =>
        lugar === 0 ? (
          <span key={name} className="flex items-center gap-1.5 font-semibold text-foreground">
            <TrendingUp aria-hidden className="size-4 text-enfasis" />
            {name} {percentage} %
          </span>
        ) : (
          <span key={name}>
            {name} {percentage} %
          </span>
        ),
      )}
    </p>
  )
}
