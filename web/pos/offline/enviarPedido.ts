import type { User } from '@supabase/supabase-js'
import { conForma } from '@/core/backend/conForma.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { leerConexion, marcarSinConexion, probarConexion } from '@/core/conexion/conexion.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { PACIENCIA_MS } from '@/core/conexion/limiteDeEspera.ts'
import { mostrandoPin } from '@/pos/cancelacion/mostrandoPin.ts'
import { itemsParaRpc } from '@/pos/cobro/cobroCaja.ts'
import { tieneOperacionesPendientes } from '@/pos/cola/consultasCola.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { sinPerder } from '@/pos/cola/sinPerder.ts'
import { traducirIds } from '@/pos/cola/traducirIds.ts'
import { armarPedido, type DatosPedido, esRonda } from '@/pos/offline/armarPedido.ts'
import { crearPedidoOffline, type PedidoOffline } from '@/pos/offline/crearPedidoOffline.ts'
import { conIds, type IdsPedido, nuevosIds } from '@/pos/offline/idsPedido.ts'

/** Where an order is after it was sent. `total` includes the delivery fee, and the discount is not yet taken off. */
export type PedidoEnviado =
  | {
      readonly tipo: 'creado'
      readonly orderId: string
      readonly total: number
      readonly descuento: number
      readonly envio: number
    }
  | ({ readonly tipo: 'guardado' } & PedidoOffline)

/** Who sends it, and from where. */
export interface Remitente {
  readonly branchId: string
  readonly gestor: GestorSincronizacion | null
  readonly usuario: User | null
}

type PedidoPorEnviar = Omit<DatosPedido, 'branchId' | 'meseroId' | 'meseroNombre' | 'ids'>

/**
 * Makes an order, or adds a round to one, in the backend or, where that cannot be reached, in this device's queue. A
 * refusal is thrown; sent again with the same key, the order is still made once.
 */
export async function enviarPedido(
  pedido: PedidoPorEnviar,
  { branchId, gestor, usuario }: Remitente,
): Promise<PedidoEnviado> {
  const ids = nuevosIds(pedido.items)
  // A screen may still know an order by the id that this device gave it.
  const orderIdDestino = traducirIds(pedido.orderIdDestino, gestor?.cola.mapa ?? {})
  // What the queue still has to send about the order must arrive before this round.
  const porEnviar = gestor?.cola.ops ?? []
  const detras =
    orderIdDestino && tieneOperacionesPendientes(porEnviar, [orderIdDestino, pedido.orderIdDestino])
  const datos = {
    ...pedido,
    ids,
    branchId,
    meseroId: usuario?.id ?? null,
    meseroNombre: usuario?.user_metadata.full_name || usuario?.email || null,
  }
  async function guardar(op_id?: string): Promise<PedidoEnviado> {
    if (!gestor) throw new Error('No se pudo abrir la cola local')
    return { tipo: 'guardado', ...(await crearPedidoOffline(gestor, datos, { op_id })) }
  }
  if (!leerConexion().enLinea || detras) return guardar()

  const tipo = esRonda(datos) ? 'agregar_ronda' : 'crear_pedido'
  const directo = { ...datos, orderIdDestino }
  // The order is priced as on the ticket. Unlike one that is sold without network, the branch's station prints it.
  const payload = { ...(await armarPedido(directo, null)), imprime_sucursal: true }
  return sinPerder(gestor, { tipo, payload }, async (op_id) => {
    const creado = await crearEnBackend(directo)
    if (!creado) return guardar(op_id)
    // Noted in the queue as done: the network may go before the accounts are read again. If the note fails, the order
    // stands all the same.
    await gestor?.encolar(tipo, payload, { op_id, estado: 'hecho' }).catch(() => {})
    return creado
  })
}

/** Null when the backend cannot be reached. */
async function crearEnBackend({
  branchId,
  ids,
  descuento,
  ...pedido
}: DatosPedido & { readonly ids: IdsPedido }): Promise<PedidoEnviado | null> {
  const llamar = () =>
    rpcSeguro('crear_pedido_local', {
      p_branch_id: branchId,
      p_tipo: pedido.tipo,
      p_items: conIds(itemsParaRpc(pedido.items), ids),
      p_clave: pedido.clave,
      p_order_id: pedido.orderIdDestino ?? null,
      p_nuevo_order_id: ids.orderId,
      p_batch_id: ids.batchId,
      p_table_id: pedido.tableId ?? null,
      p_guests: pedido.guests ?? null,
      p_notas: pedido.notas?.trim() || null,
      p_cliente: pedido.cliente ?? null,
      p_descuento: descuento?.valor ?? 0,
      p_descuento_tipo: descuento?.tipo ?? null,
      p_descuento_motivo: descuento?.motivo ?? null,
    })
  const empezo = Date.now()
  let respuesta = await mostrandoPin(descuento?.pin, branchId, llamar)
  // Perhaps only the answer got lost. Made without network as well, the order would be on the kitchen's paper twice: once
  // from here and once from the print station.
  const seCorto = respuesta.status === 0 && Date.now() - empezo < PACIENCIA_MS
  if (seCorto && (await probarConexion())) respuesta = await mostrandoPin(descuento?.pin, branchId, llamar)
  const { error, status } = respuesta
  if (error && !esErrorTransitorio(error, status)) throw error
  const creado = conForma<Partial<
    Record<'order_id' | 'total' | 'discount_amount' | 'delivery_fee', number | string>
  > | null>(respuesta.data)
  // An answer that says yes and names no order does not come from the backend.
  if (error || !creado?.order_id) {
    marcarSinConexion()
    return null
  }
  return {
    tipo: 'creado',
    orderId: String(creado.order_id),
    total: Number(creado.total ?? 0),
    descuento: Number(creado.discount_amount ?? 0),
    envio: Number(creado.delivery_fee ?? 0),
  }
}
