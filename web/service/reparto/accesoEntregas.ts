import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import type { AccesoEntregas } from '@/service/reparto/enviarEstado.ts'

/**
 * The backend for the driver's queue. Each request has a limit: presses go one after the other, and one that a silent
 * line has swallowed would hold up all others.
 */
export const accesoEntregas: AccesoEntregas = {
  async actualizarSiAvanza(id, cambios, desde) {
    const { data, error } = await clienteBackend
      .from('delivery_assignments')
      .update(cambios)
      .eq('id', id)
      .in('status', desde)
      .select('id')
      .abortSignal(limiteDeEspera())
    return { filas: data?.length ?? 0, error }
  },
  async leerEstado(id) {
    const { data, error } = await clienteBackend
      .from('delivery_assignments')
      .select('status')
      .eq('id', id)
      .abortSignal(limiteDeEspera())
      .maybeSingle()
    return { status: data?.status ?? null, error }
  },
  async avisarEncargado({ id, etiqueta, pedido, deliveredAt }, motivo) {
    if (!pedido) return { error: null }
    const hora = formatearFecha(deliveredAt ?? '', { hour: 'numeric', minute: '2-digit', hour12: true })
    const { error, status } = await rpcSeguro('registrar_conflicto_sync', {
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
    return { error: error && esErrorTransitorio(error, status) ? error : null }
  },
}

const PARA_EL_ENCARGADO = {
  ya_no_es_tuya: 'ya no lo tenía asignado',
  cancelada: 'estaba cancelado',
  rechazado: 'el sistema no lo permitió',
} as const
