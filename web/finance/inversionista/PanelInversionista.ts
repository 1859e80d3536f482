import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import type { CambioDesdeCierre } from '@/finance/inversion/cambioDesdeCierre.ts'
import type { PorFuente } from '@/finance/saldos/SaldosCuentas.ts'

/** A month as those see it who invested; the fields that results of a period have too mean the same here. */
export interface ResultadosDelMes {
  readonly venta: number
  readonly cuentas: number
  /** What an account came to on average. */
  readonly ticket: number
  readonly costo_insumos: number
  readonly utilidad_bruta: number
  readonly nomina: number
  readonly nomina_estimada: boolean
  readonly nomina_pendiente: number
  readonly fijos: number
  readonly fijos_estimados: boolean
  readonly fijos_pendiente: number
  readonly otros_gastos: PorFuente
  readonly comision_terminal: number
  readonly comision_stripe: number
  readonly costos_centrales: number
  readonly utilidad_neta: number
  /** In percent. */
  readonly margen: number
  readonly dias_transcurridos: number
  readonly dias_mes: number
  readonly flujo: {
    readonly entradas: PorFuente
    readonly salidas: PorFuente
    readonly comisiones: number
    readonly repartos: number
  }
  readonly confiabilidad?: {
    readonly dias_con_gastos: number
    readonly dias_con_venta: number
    readonly cortes_con_diferencia: number
  }
  readonly canales: PorFuente
}

export interface Socio {
  readonly user_id: string
  readonly nombre: string
  readonly porcentaje: number
  readonly desde: string
  /** What this partner put in; 0 where only the branch's total was written down. */
  readonly inversion: number
  /** The partner's part of the profit since then. */
  readonly utilidad_acumulada: number
  readonly repartos: number
}

export interface PanelInversionista {
  readonly sucursal: string
  readonly mes: string
  readonly cerrado: boolean
  /** Since the month was closed. */
  readonly cambio: CambioDesdeCierre | null
  readonly resultados: ResultadosDelMes
  readonly inversion: {
    readonly utilidad_promedio_3m: number
    readonly total_sucursal: number
    readonly meses_sin_gastos: number
    readonly socios: readonly Socio[]
  }
  readonly serie: readonly {
    readonly mes: string
    readonly venta: number
    readonly utilidad_neta: number
    readonly sin_gastos: boolean
  }[]
}

/** The branches in which the signed-in person has a share; the administration's are all. */
export async function leerSucursalesDeInversion(): Promise<readonly { id: string; nombre: string }[]> {
  const { data } = await clienteBackend.rpc('mis_sucursales_inversion').throwOnError()
  return data as readonly { id: string; nombre: string }[]
}

/** `mes` is the month's first day. */
export async function leerPanelInversionista(sucursal: string, mes: string): Promise<PanelInversionista> {
  const { data } = await clienteBackend
    .rpc('panel_inversionista', { p_branch: sucursal, p_mes: mes })
    .throwOnError()
  return conForma<PanelInversionista>(data)
}
