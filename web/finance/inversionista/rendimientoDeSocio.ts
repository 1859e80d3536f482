import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import type { PanelInversionista, Socio } from '@/finance/inversionista/PanelInversionista.ts'

/** What a month brings at the present pace: by the last three, or else by the days of this one. */
export function utilidadMensual({ inversion, resultados }: PanelInversionista, esMesActual: boolean): number {
  const { utilidad_neta, dias_transcurridos, dias_mes } = resultados
  // After three months of losses, too: the first days of this one have neither wages nor rent.
  if (inversion.utilidad_promedio_3m !== 0) return inversion.utilidad_promedio_3m
  return esMesActual && dias_transcurridos > 0
    ? (utilidad_neta / dias_transcurridos) * dias_mes
    : utilidad_neta
}

interface Rendimiento {
  readonly inversion: number
  /** What came back of the investment, in percent; null without one. */
  readonly roi: number | null
  /** When the rest comes back, in words. */
  readonly recuperacion: string
}

export function rendimientoDeSocio(socio: Socio, totalSucursal: number, alMes: number): Rendimiento {
  const { porcentaje, utilidad_acumulada } = socio
  const inversion = socio.inversion || (totalSucursal * porcentaje) / 100
  return {
    inversion,
    roi: inversion > 0 ? (utilidad_acumulada / inversion) * 100 : null,
    recuperacion: recuperacion(inversion, inversion - utilidad_acumulada, (alMes * porcentaje) / 100),
  }
}

function recuperacion(inversion: number, falta: number, suyaAlMes: number): string {
  if (inversion <= 0) return 'Falta registrar el monto invertido para calcular el rendimiento.'
  if (falta <= 0) return '✅ La inversión ya se recuperó.'
  if (suyaAlMes <= 0) return 'Con la utilidad actual todavía no se puede estimar la recuperación.'
  const meses = Math.ceil(falta / suyaAlMes)
  return `Al ritmo actual (~${formatearImporte(suyaAlMes)} al mes para este socio) la inversión se recupera en ~${cuantos(meses, 'mes', 'meses')}.`
}
