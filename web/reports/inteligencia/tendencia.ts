import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import { conMayuscula } from '@/core/texto/conMayuscula.ts'
import type { VentaDeUnDia } from '@/reports/inteligencia/calcularIndicadores.ts'
import type { PuntoDeGrafica } from '@/ui/datosDeGrafica.ts'

/** Longer periods are told by months: their days would be hairs. */
const DIAS_POR_DIAS = 120

export const vaPorMeses = (diasDelPeriodo: number): boolean => diasDelPeriodo > DIAS_POR_DIAS

/** The sales of each day, or month, that had any. */
export function tendencia(dias: readonly VentaDeUnDia[], diasDelPeriodo: number): PuntoDeGrafica[] {
  if (!vaPorMeses(diasDelPeriodo)) {
    return dias.map(({ d, v }) => ({
      etiqueta: escribir(d, { day: 'numeric', month: 'short' }),
      nota: diaCorto(d),
      valores: [v],
    }))
  }
  const meses = new Map<string, number>()
  for (const { d, v } of dias) meses.set(d.slice(0, 7), (meses.get(d.slice(0, 7)) ?? 0) + v)
  return [...meses].map(([mes, venta]) => ({
    etiqueta: escribir(`${mes}-01`, { month: 'short' }),
    valores: [venta],
  }))
}

const escribir = (fecha: string, opciones: Intl.DateTimeFormatOptions) =>
  formatoDeFecha('es-MX', opciones).format(fechaDeTexto(fecha))

const diaCorto = (fecha: string): string =>
  conMayuscula(escribir(fecha, { weekday: 'short' }).replace('.', ''))
