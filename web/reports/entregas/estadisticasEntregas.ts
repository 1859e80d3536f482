import { agrupar } from '@/core/colecciones/agrupar.ts'
import { minutosEnCamino } from '@/reports/entregas/tiemposDeEntrega.ts'

/** How many are shown by themselves. */
export const RECIENTES = 10

export interface Asignacion {
  readonly id: string
  readonly driver_id: string
  readonly status: string
  readonly assigned_at: string
  readonly started_at: string | null
  readonly delivered_at: string | null
}

export interface Destinatario {
  readonly customer_name: string | null
  readonly customer_address: string | null
}

/** What a branch's drivers did. The assignments come the latest first, and those that are shown have their customers. */
export function estadisticasEntregas(
  asignaciones: readonly Asignacion[],
  nombres: ReadonlyMap<string, string>,
  destinatarios: ReadonlyMap<string, Destinatario>,
  inicioDeHoy: number,
) {
  const nombreDe = (repartidor: string) => nombres.get(repartidor) ?? 'Desconocido'
  const entregadas = asignaciones.filter(({ status }) => status === 'delivered')
  const medidas = entregadas.flatMap(({ driver_id, started_at, delivered_at }) => {
    const minutos = minutosEnCamino(started_at, delivered_at)
    return minutos === null ? [] : [{ driver_id, minutos }]
  })
  return {
    totalDeliveries: asignaciones.length,
    completedToday: entregadas.filter(
      ({ delivered_at }) => delivered_at !== null && Date.parse(delivered_at) >= inicioDeHoy,
    ).length,
    avgDeliveryTime: promedio(medidas),
    driverStats: [...agrupar(medidas, ({ driver_id }) => driver_id)]
      .map(([driver_id, suyas]) => ({
        driver_id,
        driver_name: nombreDe(driver_id),
        completed: suyas.length,
        avgTime: promedio(suyas),
      }))
      .sort((uno, otro) => otro.completed - uno.completed),
    recentDeliveries: asignaciones.slice(0, RECIENTES).map((una) => ({
      id: una.id,
      driver_name: nombreDe(una.driver_id),
      customer_name: destinatarios.get(una.id)?.customer_name || 'Cliente',
      customer_address: destinatarios.get(una.id)?.customer_address || 'Sin dirección',
      status: una.status,
      assigned_at: una.assigned_at,
      delivery_time_minutes: minutosEnCamino(una.started_at, una.delivered_at),
    })),
  }
}

export type EstadisticasEntregas = ReturnType<typeof estadisticasEntregas>

/** After so long a driver had arrived, and remembered the next day to say so. */
const LO_MAS_QUE_TARDA_MIN = 180

function promedio(medidas: readonly { readonly minutos: number }[]): number {
  const creibles = medidas.filter(({ minutos }) => minutos <= LO_MAS_QUE_TARDA_MIN)
  const cuentan = creibles.length > 0 ? creibles : medidas
  if (cuentan.length === 0) return 0
  return Math.round(cuentan.reduce((suma, { minutos }) => suma + minutos, 0) / cuentan.length)
}
