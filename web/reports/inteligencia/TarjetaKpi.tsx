import { type LucideIcon, TrendingDown, TrendingUp } from 'lucide-react'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface TarjetaKpiProps {
  readonly icono: LucideIcon
  readonly titulo: string
  readonly valor: string
  /** Against the period before, in percent. */
  readonly cambio?: number
}

export function TarjetaKpi({ icono: Icono, titulo, valor, cambio }: TarjetaKpiProps) {
  const sube = cambio !== undefined && cambio >= 0
  const Flecha = sube ? TrendingUp : TrendingDown
  return (
    <Tarjeta className="grid content-start gap-1 p-4 sm:p-5">
      <h2 className="flex items-center gap-2 text-sm text-muted-foreground">
        <Icono aria-hidden className="size-4 shrink-0" />
        {titulo}
      </h2>
      <p className="font-display text-xl font-bold tabular-nums sm:text-2xl">{valor}</p>
      {cambio !== undefined && (
        <p className={unirClases('flex gap-1.5 text-xs', sube ? 'text-success' : 'text-destructive')}>
          <Flecha aria-hidden className="size-4 shrink-0" />
          <span>
            {sube && '+'}
            {Math.round(cambio)}% vs período previo
          </span>
        </p>
      )}
    </Tarjeta>
  )
}
