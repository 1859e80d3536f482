import { type EstadoPorEnviar, rangoDeEntrega } from '@/service/reparto/EstadoPorEnviar.ts'

export const MAX_INTENTOS_ESTADO = 3
/** Somewhat less than the day for which a driver sees what he has delivered. */
const VISIBLE_MS = 20 * 3_600_000

export const MENSAJES_DESCARTE = {
  ya_no_es_tuya: 'ya no está asignada a ti',
  cancelada: 'la entrega fue cancelada',
  rechazado: 'el sistema no lo permitió; avisa a la Caja',
} as const

export type ResultadoEnvio =
  /** `listo`: the backend knows of the press, or of something later. */
  | { readonly tipo: 'listo' | 'reintentar' }
  | { readonly tipo: 'descartado'; readonly motivo: keyof typeof MENSAJES_DESCARTE }

export interface CambioDeEntrega {
  readonly status: EstadoPorEnviar['status']
  readonly started_at?: string
  readonly delivered_at?: string
}

/** The backend as the queue needs it. Either operation may also throw. */
export interface AccesoEntregas {
  /** Changes the delivery only if it is in one of these states, and tells how many rows that were. */
  actualizarSiAvanza(
    id: string,
    cambios: CambioDeEntrega,
    desde: readonly ('assigned' | 'en_route')[],
  ): Promise<{ readonly filas: number; readonly error: unknown }>
  /** The delivery's state; `status` is null when the driver sees no such delivery any more. */
  leerEstado(id: string): Promise<{ readonly status: string | null; readonly error: unknown }>
  /** Tells the managers of a delivery that was made, and that the backend does not take. */
  avisarEncargado(
    estado: EstadoPorEnviar,
    motivo: keyof typeof MENSAJES_DESCARTE,
  ): Promise<{ readonly error: unknown }>
}

/**
 * Tells the backend of one press. It never takes a delivery back: sent twice, or after somebody else's change, it
 * finds nothing to change and looks at what is there.
 */
export async function enviarEstado(
  acceso: AccesoEntregas,
  estado: EstadoPorEnviar,
  ahora: number,
): Promise<ResultadoEnvio> {
  const { id, status, startedAt, deliveredAt, intentos } = estado
  const cambios: CambioDeEntrega = {
    status,
    ...(startedAt && { started_at: startedAt }),
    ...(status === 'delivered' && { delivered_at: deliveredAt ?? new Date(ahora).toISOString() }),
  }
  // The food is with the guest, and his money in the driver's pocket: nobody else knows of it.
  async function descartar(motivo: keyof typeof MENSAJES_DESCARTE): Promise<ResultadoEnvio> {
    const { error } = status === 'delivered' ? await acceso.avisarEncargado(estado, motivo) : { error: null }
    return error ? { tipo: 'reintentar' } : { tipo: 'descartado', motivo }
  }
  try {
    const { filas, error } = await acceso.actualizarSiAvanza(
      id,
      cambios,
      status === 'en_route' ? ['assigned'] : ['assigned', 'en_route'],
    )
    if (error) return { tipo: 'reintentar' }
    if (filas > 0) return { tipo: 'listo' }
    const leido = await acceso.leerEstado(id)
    if (leido.error) return { tipo: 'reintentar' }
    if (leido.status === null) {
      // It may have arrived at the time, and only its answer got lost.
      const deOtroDia = ahora - Date.parse(deliveredAt ?? '') > VISIBLE_MS
      return deOtroDia ? { tipo: 'listo' } : await descartar('ya_no_es_tuya')
    }
    if (leido.status === 'cancelled') return await descartar('cancelada')
    if ((rangoDeEntrega(leido.status) ?? -1) >= Number(rangoDeEntrega(status))) return { tipo: 'listo' }
    return intentos + 1 >= MAX_INTENTOS_ESTADO ? await descartar('rechazado') : { tipo: 'reintentar' }
  } catch {
    // No network: the press waits for it, however long that takes.
    return { tipo: 'reintentar' }
  }
}
