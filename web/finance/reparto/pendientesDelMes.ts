/*
 * Turns the gaps in a month's books into the Spanish sentences that tell a person about them. Each
 * gap has its own condition, so a complete month gives an empty list. Nothing is read from the
 * backend here: counts, amounts and dates come in ready.
 */
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { textoSinSucursal } from '@/finance/conciliacion/textoSinSucursal.ts'
import { diaYMes } from '@/finance/libros/fechasDeLibros.ts'
import type { ComisionPorLeer } from '@/finance/reparto/leerReparto.ts'

interface EstadoDelMes {
  readonly comision: ComisionPorLeer
  readonly cuentasAbiertas: number
  readonly gastosPorRevisar: number
  readonly cargosSinGasto: number
  readonly nomina_pendiente: number
  readonly fijos_pendiente: number
  readonly confiabilidad: { readonly dias_con_gastos: number; readonly dias_con_venta: number }
}

/** What is still missing in a month's books: with it, its profit would be another one. */
export function pendientesDelMes({
  comision,
  cuentasAbiertas,
  gastosPorRevisar,
  cargosSinGasto,
  nomina_pendiente,
  fijos_pendiente,
  confiabilidad: { dias_con_gastos, dias_con_venta },
}: EstadoDelMes): string[] {
  // An entry whose condition fails yields `false`, or `null` where the commission has no dates,
  // and the filter keeps only the strings. The order written here is the order of the result,
  // which the test compares entry by entry.
  return [
    cuentasAbiertas > 0 && `${cuantos(cuentasAbiertas, 'cuenta')} del mes sin cerrar`,
    gastosPorRevisar > 0 && `${cuantos(gastosPorRevisar, 'gasto')} por revisar`,
    cargosSinGasto > 0 && `${cuantos(cargosSinGasto, 'cargo')} de la tarjeta sin gasto`,
    nomina_pendiente > 0 &&
      `Nómina sin pago registrado por ${formatearMoneda(nomina_pendiente)}: no se ha descontado de la ganancia`,
    fijos_pendiente > 0 &&
      `Gastos fijos sin pago registrado por ${formatearMoneda(fijos_pendiente)}: no se han descontado de la ganancia`,
    dias_con_gastos < dias_con_venta &&
      `Gastos capturados en ${dias_con_gastos} de ${cuantos(dias_con_venta, 'día')} con venta`,
    comision.desde &&
      comision.hasta &&
      `Comisión de la terminal sin leer ${entreDias(comision.desde, comision.hasta)}: no se ha descontado de la ganancia. Actualízala en Terminal.`,
    comision.terminales.length > 0 && textoSinSucursal(comision.terminales),
  ].filter((texto) => typeof texto === 'string')
}

/**
 * Equal ends name a single day, `del 3 de dic`. As a `const` below its user, it works because
 * `pendientesDelMes` is called after the module has loaded.
 */
const entreDias = (desde: string, hasta: string): string =>
  desde === hasta ? `del ${diaYMes(desde)}` : `entre el ${diaYMes(desde)} y el ${diaYMes(hasta)}`
