import type { ReactNode } from 'react'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { DiaDeVenta } from '@/reports/analisis/DiaDeVenta.ts'
import { BarraAvance } from '@/ui/BarraAvance.tsx'

interface FilaDeDiaProps {
  readonly dia: DiaDeVenta
  /** What the longest bar stands for. */
  readonly mayor: number
  readonly antes?: ReactNode
  readonly marcas?: ReactNode
}

export function FilaDeDia({ dia, mayor, antes, marcas }: FilaDeDiaProps) {
  return (
    <li className="grid gap-1.5 py-2.5 text-sm tabular-nums">
      <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
        {antes}
        <span className="font-medium">{dia.nombre}</span>
        {marcas}
        <span className="ml-auto text-right">
          <strong>{formatearMoneda(dia.total)}</strong>
          <span className="text-muted-foreground"> · {cuantos(dia.orders, 'orden', 'órdenes')}</span>
        </span>
      </div>
      <BarraAvance valor={(dia.total / Math.max(mayor, 1)) * 100} />
    </li>
  )
}
