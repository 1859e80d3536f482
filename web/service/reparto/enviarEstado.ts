import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { accesoEntregas, type MotivoDescarte } from '@/service/reparto/accesoEntregas.ts'
import { type EstadoPorEnviar, rangoDeEntrega } from '@/service/reparto/EstadoPorEnviar.ts'

const MAX_INTENTOS = 3
/** Somewhat less than the day for which a driver sees what he has delivered. */
const VISIBLE_MS = 20 * 3_600_000

/** `listo`: the backend knows of the press, or of something later. */
export type ResultadoEnvio = 'listo' | 'reintentar' | MotivoDescarte

/**
 * Tells the backend of one press. It never takes a delivery back: sent twice, or after somebody else's change, it
 * finds nothing to change and looks at what is there.
 */
export async function enviarEstado(estado: EstadoPorEnviar): Promise<ResultadoEnvio> {
  const { id, status, startedAt, deliveredAt, intentos } = estado
  const ahora = ahoraServidor()
  // The food is with the guest, and his money in the driver's pocket: nobody else knows of it.
  async function descartar(motivo: MotivoDescarte): Promise<ResultadoEnvio> {
    const { error } =
      status === 'delivered' ? await accesoEntregas.avisarEncargado(estado, motivo) : { error: null }
    return error ? 'reintentar' : motivo
  }
  try {
    const { filas, error } = await accesoEntregas.actualizarSiAvanza(
      id,
      {
        status,
        ...(startedAt && { started_at: startedAt }),
        ...(status === 'delivered' && { delivered_at: deliveredAt ?? new Date(ahora).toISOString() }),
      },
      status === 'en_route' ? ['assigned'] : ['assigned', 'en_route'],
    )
    if (error) return 'reintentar'
    if (filas > 0) return 'listo'
    const leido = await accesoEntregas.leerEstado(id)
    if (leido.error) return 'reintentar'
    if (leido.status === null) {
      // It may have arrived at the time, and only its answer got lost.
      const deOtroDia = ahora - Date.parse(deliveredAt ?? '') > VISIBLE_MS
      return deOtroDia ? 'listo' : await descartar('ya_no_es_tuya')
    }
    if (leido.status === 'cancelled') return await descartar('cancelada')
    if (rangoDeEntrega(leido.status) >= rangoDeEntrega(status)) return 'listo'
    return intentos + 1 >= MAX_INTENTOS ? await descartar('rechazado') : 'reintentar'
  } catch {
    // No network: the press waits for it, however long that takes.
    return 'reintentar'
  }
}
