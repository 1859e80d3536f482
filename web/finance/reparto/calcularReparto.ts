import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { redondearParte } from '@/core/dinero/redondearParte.ts'

/** What is set aside of each month. */
export interface ConfiguracionReparto {
  /** Days of salary that the staff gets at the end of the year. */
  readonly aguinaldo_dias: number
  /** In percent of the sales. */
  readonly iva_pct: number
  /** In percent of the profit. */
  readonly isr_pct: number
  readonly reserva_fija: number
}

export interface SocioReparto {
  readonly nombre: string
  readonly porcentaje: number
}

interface DatosReparto {
  readonly ganancia: number
  readonly venta: number
  readonly nominaMensual: number
  readonly config: ConfiguracionReparto
  readonly socios: readonly SocioReparto[]
  /** Null: nobody said how much money there is, and nothing is held back for it. */
  readonly saldoDisponible: number | null
  /** Debts that this money still has to pay. */
  readonly porPagar?: number
}

/** What partners can take out of a month, and each one's part. Registered distributions keep it under these names. */
export interface Reparto {
  readonly ganancia: number
  readonly aguinaldo: number
  readonly iva: number
  readonly isr: number
  readonly reserva: number
  readonly provisiones: number
  readonly disponibleTrasProvisiones: number
  readonly repartible: number
  readonly limitadoPorSaldo: boolean
  readonly partes: readonly (SocioReparto & { readonly monto: number })[]
  readonly sumaPorcentajes: number
}

/** The month's part of the bonus that the staff gets at the end of the year. */
export const provisionAguinaldo = (nominaMensual: number, dias: number): number =>
  redondearParte(((nominaMensual / 30) * Math.max(0, dias)) / 12)

export function calcularReparto({
  ganancia,
  venta,
  nominaMensual,
  config,
  socios,
  saldoDisponible,
  porPagar = 0,
}: DatosReparto): Reparto {
  const porciento = (monto: number, pct: number) => redondearParte((Math.max(0, monto) * pct) / 100)
  const aguinaldo = provisionAguinaldo(nominaMensual, config.aguinaldo_dias)
  const iva = porciento(venta, config.iva_pct)
  const isr = porciento(ganancia, config.isr_pct)
  const reserva = redondearCentavos(Math.max(0, config.reserva_fija))
  const provisiones = redondearCentavos(aguinaldo + iva + isr + reserva)
  const disponibleTrasProvisiones = redondearCentavos(ganancia - provisiones)

  const ganado = Math.max(0, disponibleTrasProvisiones)
  const tope =
    saldoDisponible === null
      ? Number.POSITIVE_INFINITY
      : Math.max(0, redondearCentavos(saldoDisponible - provisiones - porPagar))
  const repartible = Math.min(ganado, tope)
  const sumaPorcentajes = redondearCentavos(socios.reduce((suma, { porcentaje }) => suma + porcentaje, 0))
  return {
    ganancia,
    aguinaldo,
    iva,
    isr,
    reserva,
    provisiones,
    disponibleTrasProvisiones,
    repartible,
    limitadoPorSaldo: tope < ganado,
    partes: repartirEntreSocios(repartible, socios, sumaPorcentajes === 100),
    sumaPorcentajes,
  }
}

/** Where the partners have all of it, the last one's part makes the sum right to the cent. */
function repartirEntreSocios(repartible: number, socios: readonly SocioReparto[], completo: boolean) {
  let repartido = 0
  return socios.map(({ nombre, porcentaje }, lugar) => {
    const esUltimo = lugar === socios.length - 1
    const monto =
      completo && esUltimo
        ? redondearCentavos(repartible - repartido)
        : redondearParte((repartible * porcentaje) / 100)
    repartido = redondearCentavos(repartido + monto)
    return { nombre, porcentaje, monto }
  })
}

/** What partners were given beyond what the month brings by the figures that it has now. Provisions are those of that day. */
export function repartidoDeMas(
  { repartible, aguinaldo, reserva, config }: Reparto & { readonly config: ConfiguracionReparto },
  { ganancia, venta }: Pick<DatosReparto, 'ganancia' | 'venta'>,
): number {
  const { iva, isr } = calcularReparto({
    ...{ ganancia, venta, config },
    ...{ nominaMensual: 0, socios: [], saldoDisponible: null },
  })
  const ganado = Math.max(0, ganancia - aguinaldo - iva - isr - reserva)
  return Math.max(0, redondearCentavos(repartible - ganado))
}
