import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'

interface TiempoDe {
  readonly nombre: string
  readonly promedio: number
  readonly cuantos: number
}

export interface ComandaLenta {
  readonly id: string
  readonly empezo: string
  readonly minutos: number
  readonly para_llevar: boolean
  readonly tipo: string | null
  readonly mesa: number | null
  readonly productos: string
}

/** How long the kitchen took, in minutes, added up by the backend. */
export interface TiemposDeCocina {
  /** What took no longer was on time. */
  readonly limite: number
  readonly comandas: number
  readonly promedio: number
  readonly minimo: number
  readonly maximo: number
  readonly a_tiempo: number
  readonly horas: readonly { readonly hora: number; readonly promedio: number; readonly comandas: number }[]
  readonly dias: readonly { readonly dia: string; readonly promedio: number; readonly comandas: number }[]
  /** The 15 slowest. */
  readonly productos: readonly TiempoDe[]
  readonly categorias: readonly TiempoDe[]
  readonly lentas: readonly ComandaLenta[]
}

/** Dates are `YYYY-MM-DD`, and both belong to the period. Null where nothing was measured. */
export async function leerTiemposDeCocina(
  branchId: string,
  desde: string,
  hasta: string,
): Promise<TiemposDeCocina | null> {
  const { data } = await clienteBackend
    .rpc('tiempos_cocina', { p_branch: branchId, p_desde: desde, p_hasta: hasta })
    .throwOnError()
  const tiempos = conForma<TiemposDeCocina>(data)
  return tiempos.comandas > 0 ? tiempos : null
}

/** "30s", "12min", "1h 15min" */
export function formatearMinutos(minutos: number): string {
  if (minutos < 1) return `${Math.round(minutos * 60)}s`
  if (minutos < 60) return `${Math.round(minutos)}min`
  return `${Math.floor(minutos / 60)}h ${Math.round(minutos % 60)}min`
}
