import { clienteBackend } from '@/core/backend/clienteBackend.ts'

/** What the results of several branches sum up. */
export const CAMPOS_SUMADOS = [
  'venta',
  'cuentas',
  'propinas',
  'insumos_gastos',
  'insumos_bodega',
  'costo_insumos',
  'utilidad_bruta',
  'nomina',
  'nomina_pendiente',
  'nomina_proporcional',
  'fijos',
  'fijos_pendiente',
  'fijos_proporcional',
  'otros_gastos_total',
  'comision_terminal',
  'comision_stripe',
  'costos_centrales',
  'utilidad_neta',
] as const

/** What a branch earned in a period. The backend tells at `privado.resultados` how it comes to each figure. */
export interface ResultadosPeriodo extends Readonly<Record<(typeof CAMPOS_SUMADOS)[number], number>> {
  readonly desde: string
  readonly hasta: string
  readonly dias: number
  /** The day of the branch's first expense ever. */
  readonly primer_gasto: string | null
  readonly fijos_pendientes: readonly { readonly nombre: string; readonly monto: number }[]
  readonly otros_gastos: Readonly<Record<string, number>>
  readonly confiabilidad: {
    readonly dias_con_gastos: number
    readonly dias_con_venta: number
    readonly cortes_con_diferencia: number
  }
}

const VACIOS: Omit<ResultadosPeriodo, 'desde' | 'hasta'> = {
  ...(Object.fromEntries(CAMPOS_SUMADOS.map((campo) => [campo, 0])) as Record<
    (typeof CAMPOS_SUMADOS)[number],
    number
  >),
  dias: 0,
  primer_gasto: null,
  fijos_pendientes: [],
  otros_gastos: {},
  confiabilidad: { dias_con_gastos: 0, dias_con_venta: 0, cortes_con_diferencia: 0 },
}

/** A month that was closed long ago lacks what the record has learned since: that counts as nothing. */
export function resultadosGuardados(datos: unknown): ResultadosPeriodo {
  return { ...VACIOS, ...(datos as ResultadosPeriodo) }
}

/** Dates are `YYYY-MM-DD`. Without a beginning the period starts with the first expense. */
export async function leerResultadosPeriodo(
  sucursal: string,
  desde: string | null,
  hasta: string,
): Promise<ResultadosPeriodo> {
  const { data } = await clienteBackend
    .rpc('resultados_periodo', { p_branch: sucursal, p_desde: desde, p_hasta: hasta })
    .throwOnError()
  return resultadosGuardados(data)
}
