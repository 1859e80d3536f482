import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import type { EstadoPorEnviar } from '@/service/reparto/EstadoPorEnviar.ts'

const PARA_EL_ENCARGADO = {
  ya_no_es_tuya: 'ya no lo tenía asignado',
  cancelada: 'estaba cancelado',
  rechazado: 'el sistema no lo permitió',
} as const

export type MotivoDescarte = keyof typeof PARA_EL_ENCARGADO

/**
 * The backend for the driver's queue. Each request has a limit: presses go one after the other, and one that a silent
 * line has swallowed would hold up all others.
 */
export const accesoEntregas = {
  /** Changes the delivery only if it is in one of these states, and tells how many rows that were. */
  async actualizarSiAvanza(
    id: string,
    cambios: Partial<Pick<Fila<'delivery_assignments'>, 'status' | 'started_at' | 'delivered_at'>>,
    desde: readonly ('assigned' | 'en_route')[],
  ) {
    const { data, error } = await clienteBackend
      .from('delivery_assignments')
      .update(cambios)
      .eq('id', id)
      .in('status', desde)
      .select('id')
      .abortSignal(limiteDeEspera())
    return { filas: data?.length ?? 0, error }
  },
  /** The delivery's state; `status` is null when the driver sees no such delivery any more. */
  async leerEstado(id: string) {
    const { data, error } = await clienteBackend
      .from('delivery_assignments')
      .select('status')
      .eq('id', id)
      .abortSignal(limiteDeEspera())
      .maybeSingle()
    return { status: data?.status ?? null, error }
  },
  /** Tells the managers of a delivery that was made, and that the backend does not take. */
  async avisarEncargado({ id, etiqueta, pedido, deliveredAt }: EstadoPorEnviar, motivo: MotivoDescarte) {
    if (!pedido) return { error: null }
    const hora = formatearFecha(deliveredAt ?? '', { hour: 'numeric', minute: '2-digit', hour12: true })
    const { error } = await rpcSeguro('registrar_conflicto_sync', {
      p_op_id: id,
      p_tipo: 'entrega',
      p_payload: { numero: pedido.numero, cobra: pedido.cobra },
      p_error: [
        `Entregó el pedido ${[folioCorto(pedido.numero), etiqueta && `de ${etiqueta}`].filter(Boolean).join(' ')} a las ${hora}`,
        pedido.cobra > 0 && `con ${formatearMoneda(pedido.cobra)} por cobrar`,
        `y no quedó anotado: ${PARA_EL_ENCARGADO[motivo]}`,
      ]
        .filter(Boolean)
        .join(', '),
      p_branch: pedido.sucursal,
    })
    if (error) console.error('Error telling the managers:', error)
    return { error: error && esErrorTransitorio(error) ? error : null }
  },
}
