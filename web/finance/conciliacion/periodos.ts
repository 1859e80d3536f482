import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { masDias } from '@/core/fechas/masDias.ts'
import { nombreDeMes, ultimosMeses } from '@/core/fechas/meses.ts'
import { finDeMes } from '@/finance/libros/fechasDeLibros.ts'

const nombres = {
  mes: 'Este mes',
  1: 'Hoy',
  7: 'Últimos 7 días',
  15: 'Últimos 15 días',
  30: 'Últimos 30 días',
}
type PeriodoHastaHoy = `${keyof typeof nombres}`
/** A month that is over is named `YYYY-MM`. */
export type PeriodoConciliado = PeriodoHastaHoy | `${number}-${number}`

export const opcionesPeriodo = (periodos: readonly PeriodoConciliado[]) =>
  periodos.map((valor) => ({
    valor,
    etiqueta: esMes(valor) ? nombreDeMes(`${valor}-01`) : nombres[valor],
  }))

/** The year before this month: what is older than some days would otherwise never be settled. */
export const mesesAnteriores = (hoy: string) =>
  ultimosMeses(13, fechaDeTexto(hoy)).slice(1) as readonly `${number}-${number}`[]

export interface DiasConciliados {
  readonly desde: string
  readonly hasta: string
  /** How many days back from today they begin. */
  readonly cuantos: number
}

/** The days of a period that ends today, or of a month; dates are `YYYY-MM-DD`. */
export function diasDelPeriodo(periodo: PeriodoConciliado, hoy: string): DiasConciliados {
  if (esMes(periodo)) {
    const desde = `${periodo}-01`
    return {
      desde,
      hasta: finDeMes(desde),
      cuantos: (Date.parse(hoy) - Date.parse(desde)) / 86_400_000 + 1,
    }
  }
  const cuantos = periodo === 'mes' ? Number(hoy.slice(8)) : Number(periodo)
  return { desde: masDias(hoy, 1 - cuantos), hasta: hoy, cuantos }
}

const esMes = (periodo: PeriodoConciliado): periodo is `${number}-${number}` => periodo.includes('-')
