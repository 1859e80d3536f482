import { masDias } from '@/core/fechas/masDias.ts'

const nombres = {
  mes: 'Este mes',
  1: 'Hoy',
  7: 'Últimos 7 días',
  15: 'Últimos 15 días',
  30: 'Últimos 30 días',
  60: 'Últimos 60 días',
}
export type PeriodoConciliado = `${keyof typeof nombres}`

export const opcionesPeriodo = (periodos: readonly PeriodoConciliado[]) =>
  periodos.map((valor) => ({ valor, etiqueta: nombres[valor] }))

export interface DiasConciliados {
  readonly desde: string
  readonly hasta: string
  readonly cuantos: number
}

/** The days of a period that ends today, dates being `YYYY-MM-DD`. */
export function diasDelPeriodo(periodo: PeriodoConciliado, hoy: string): DiasConciliados {
  const cuantos = periodo === 'mes' ? Number(hoy.slice(8)) : Number(periodo)
  return { desde: masDias(hoy, 1 - cuantos), hasta: hoy, cuantos }
}
