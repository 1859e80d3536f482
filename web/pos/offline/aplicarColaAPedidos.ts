import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { descuentoTrasAnular } from '@/pos/cobro/descuentoTrasAnular.ts'
import { porEnviar } from '@/pos/cola/consultasCola.ts'
import type { CobroEnCola, OperacionCola, PedidoEnCola } from '@/pos/cola/OperacionCola.ts'
import type { PedidoAbierto, RenglonPedido } from '@/pos/cuentas/CuentaAbierta.ts'

/**
 * The open orders as they will be once the queue has been sent. `leidosEn` tells when they were read: operations that
 * have arrived since count too, or an account that was charged meanwhile would be open again.
 */
export function aplicarColaAPedidos(
  pedidos: readonly PedidoAbierto[],
  ops: readonly OperacionCola[],
  leidosEn = Number.POSITIVE_INFINITY,
): PedidoAbierto[] {
  const ahora = Date.now()
  // If the clock was set back since, `hecho_en` lies ahead: for hours it would pass for later than every reading.
  const llegoDespues = ({ estado, hecho_en = 0 }: OperacionCola) =>
    estado === 'hecho' && leidosEn <= hecho_en && hecho_en <= ahora
  // The queue holds operations in the order in which they were captured; their times tell it no better.
  return ops
    .filter((op) => porEnviar(op) || llegoDespues(op))
    .reduce((lista, op) => aplicar(lista, op, porEnviar(op) ? { offline: true } : {}), [...pedidos])
}

/**
 * Marks orders that only the queue knows whole. What the backend knows already has no mark: it can be charged there.
 */
type Marca = Pick<PedidoAbierto, 'offline'>

function aplicar(lista: PedidoAbierto[], op: OperacionCola, marca: Marca): PedidoAbierto[] {
  switch (op.tipo) {
    case 'crear_pedido':
      return agregarPedido(lista, op.payload, marca)
    case 'agregar_ronda':
      return agregarRonda(lista, op.payload, marca)
    case 'cancelar_item':
      return quitarProducto(lista, op, marca)
    case 'cobrar':
      return quitarCobrados(lista, op.payload)
    default:
      return lista
  }
}

const TIPO_DE_ORDEN = { mesa: 'dine_in', para_llevar: 'pickup', domicilio: 'delivery' } as const

function agregarPedido(lista: PedidoAbierto[], nuevo: PedidoEnCola, marca: Marca): PedidoAbierto[] {
  // The order had arrived, and only the answer was lost.
  if (lista.some(({ id }) => id === nuevo.order_id)) return lista
  const { tipo, cliente, table_number, descuento_monto } = nuevo
  const envio = tipo === 'domicilio' ? nuevo.envio : 0
  const order_items = renglonesDe(nuevo, marca)
  return [
    ...lista,
    {
      id: nuevo.order_id,
      branch_id: nuevo.branch_id,
      table_id: nuevo.table_id,
      is_takeaway: tipo !== 'mesa',
      status: 'pendiente',
      total: sumar(order_items, envio),
      delivery_fee: envio,
      created_at: nuevo.creado_en,
      source: 'local',
      order_type: TIPO_DE_ORDEN[tipo],
      is_call_center: false,
      customer_id: cliente?.id ?? null,
      customer_name: cliente?.nombre ?? null,
      customer_phone: cliente?.telefono ?? null,
      customer_address: cliente?.direccion ?? null,
      order_number: nuevo.folio,
      paid_online: false,
      discount_amount: descuento_monto,
      discount_reason: descuento_monto > 0 ? nuevo.descuento_motivo || 'Descuento' : null,
      club_usado: 0,
      notes: nuevo.notas,
      waiter_id: nuevo.mesero_id,
      driver_id: null,
      guests: nuevo.guests,
      order_items,
      restaurant_tables: table_number ? { table_number } : null,
      ...marca,
    },
  ]
}

function agregarRonda(lista: PedidoAbierto[], ronda: PedidoEnCola, marca: Marca): PedidoAbierto[] {
  return lista.map((pedido) => {
    if (pedido.id !== ronda.order_id) return pedido
    const nuevos = renglonesDe(ronda, marca).filter(
      (renglon) => !pedido.order_items.some(({ id }) => id === renglon.id),
    )
    if (nuevos.length === 0) return pedido
    return {
      ...pedido,
      status: 'pendiente',
      total: sumar(nuevos, pedido.total),
      order_items: [...pedido.order_items, ...nuevos],
      ...marca,
    }
  })
}

function quitarProducto(
  lista: PedidoAbierto[],
  { op_id, payload: { item_id, cantidad, vistos = 0 } }: OperacionCola<'cancelar_item'>,
  marca: Marca,
): PedidoAbierto[] {
  return lista.flatMap((pedido) => {
    const renglon = pedido.order_items.find(({ id }) => id === item_id)
    // Whether the void had arrived, and only the answer was lost.
    const llego = pedido.voided_order_items?.some((anulado) => anulado.op_id === op_id)
    if (!renglon || llego) return pedido
    // What somebody on line has taken off since is the same, to the backend too.
    const yaQuitados = Math.max(0, vistos - renglon.quantity)
    const quitados = Math.min(cantidad - yaQuitados, renglon.quantity)
    if (quitados <= 0) return pedido
    const quedan = renglon.quantity - quitados
    const resto = { ...renglon, quantity: quedan, subtotal: redondearCentavos(renglon.unit_price * quedan) }
    const total = redondearCentavos(pedido.total - renglon.unit_price * quitados)
    // An order without products is cancelled.
    if (quedan === 0 && pedido.order_items.length === 1) return []
    return {
      ...pedido,
      total,
      ...descuentoTrasAnular(pedido, total),
      order_items: pedido.order_items.flatMap((otro) => (otro !== renglon ? otro : quedan > 0 ? resto : [])),
      ...marca,
    }
  })
}

function quitarCobrados(lista: PedidoAbierto[], { order_ids }: CobroEnCola): PedidoAbierto[] {
  return lista.filter(({ id }) => !order_ids.includes(id))
}

function renglonesDe({ items, batch_id, creado_en }: PedidoEnCola, marca: Marca): RenglonPedido[] {
  return items.map(({ id, product_id, nombre, quantity, precio_cliente, notes, promo_id, promo_grupo }) => ({
    id,
    product_id,
    product_name: nombre,
    quantity,
    unit_price: precio_cliente,
    subtotal: redondearCentavos(precio_cliente * quantity),
    notes,
    promo_id,
    promo_grupo,
    batch_id,
    created_at: creado_en,
    ...marca,
  }))
}

function sumar(renglones: readonly RenglonPedido[], extra: number): number {
  return redondearCentavos(renglones.reduce((suma, { subtotal }) => suma + subtotal, extra))
}
