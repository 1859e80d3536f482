import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { diaYMesEntero } from '@/finance/libros/fechasDeLibros.ts'
import { cifrasDeResultados, DIFERENCIA_VISIBLE } from '@/finance/resultados/cifrasDeResultados.ts'
import type { ResultadosPeriodo } from '@/finance/resultados/ResultadosPeriodo.ts'

interface Periodo {
  /** On how many days the business was open: see `diasDeOperacion`. */
  readonly deOperacion: number
  readonly inicio: string | null
  /** Whether somebody chose its first day; otherwise it begins with the first expense. */
  readonly conDesde: boolean
}

/** "Del 1 de enero al 31 de enero · 31 días", and what is special about them. */
export function textoDelPeriodo(
  { desde, hasta, dias, primer_gasto }: ResultadosPeriodo,
  { deOperacion, inicio, conDesde }: Periodo,
): string {
  return [
    `Del ${diaYMesEntero(desde)} al ${diaYMesEntero(hasta)} · ${cuantos(dias, 'día')}`,
    deOperacion < dias &&
      ` (${deOperacion} de operación: los promedios cuentan desde ${inicio ? diaYMesEntero(inicio) : 'el inicio'})`,
    !conDesde && primer_gasto && ' · empieza el primer día con gastos capturados',
  ]
    .filter(Boolean)
    .join('')
}

/** What is missing in the books, so that nobody takes the profit for final; nothing where they are complete. */
export function textoDeLoQueFalta(resultados: ResultadosPeriodo): string | null {
  const { confiabilidad, nomina_pendiente, fijos_pendiente, fijos_pendientes, utilidad_neta } = resultados
  const { dias_con_gastos, dias_con_venta } = confiabilidad
  const { sinPagar } = cifrasDeResultados(resultados, resultados.dias)
  // Four weeks' wages are less than a month's share of the year, and a bill may come lower: a month that has been paid lacks nothing.
  const estaPagado =
    nomina_pendiente + fijos_pendiente <= 0 && resultados.desde.slice(0, 7) === resultados.hasta.slice(0, 7)
  const faltaPagar = !estaPagado && sinPagar > DIFERENCIA_VISIBLE
  if (!faltaPagar && dias_con_gastos >= dias_con_venta / 3) return null

  const fijos = fijos_pendientes.map(({ nombre, monto }) => `${nombre} ${formatearMoneda(monto)}`).join(', ')
  return [
    `Gastos capturados en ${dias_con_gastos} de ${cuantos(dias_con_venta, 'día')} con venta.`,
    faltaPagar &&
      `La ganancia ya descuenta ${formatearMoneda(sinPagar)} de nómina y gastos fijos de estos días que no tienen pago registrado; con solo lo pagado saldría ${formatearMoneda(utilidad_neta)}.`,
    nomina_pendiente > 0 && `Nómina del mes sin pago registrado: ${formatearMoneda(nomina_pendiente)}.`,
    fijos_pendiente > 0 && `Gastos fijos del mes sin pago registrado: ${fijos}.`,
    'Los pagos reales se registran en las pestañas Nóminas y Gastos Fijos.',
  ]
    .filter(Boolean)
    .join(' ')
}
