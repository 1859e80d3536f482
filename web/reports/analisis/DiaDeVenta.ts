import { SEMANA } from '@/core/fechas/semana.ts'
import type { VentaDelDia } from '@/finance/ventas/VentasPeriodo.ts'

const CUANTOS = 10

export interface DiaDeVenta {
  readonly date: string
  /** "3 Domingo" */
  readonly nombre: string
  readonly total: number
  readonly orders: number
}

/** The days on which something was paid, the best first. */
export function diasDeVenta(dias: readonly VentaDelDia[]): DiaDeVenta[] {
  return dias
    .filter(({ pedidos }) => pedidos > 0)
    .map(({ dia, venta, pedidos }) => ({
      date: dia,
      nombre: `${Number(dia.slice(8))} ${SEMANA.at(new Date(dia).getUTCDay() - 1)?.nombre}`,
      total: venta,
      orders: pedidos,
    }))
    .toSorted((uno, otro) => otro.total - uno.total)
}

export const mejoresDias = (dias: readonly DiaDeVenta[]) => dias.slice(0, CUANTOS)

/** The worst first. */
export const diasFlojos = (dias: readonly DiaDeVenta[]) => dias.toReversed().slice(0, CUANTOS)
