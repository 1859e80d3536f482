import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { leerConexion, marcarSinConexion } from '@/core/conexion/conexion.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { esCambio } from '@/core/pedidos/useLoVisto.tsx'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { tieneOperacionesPendientes } from '@/pos/cola/consultasCola.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import type { CuentaAbierta, RenglonPedido } from '@/pos/cuentas/CuentaAbierta.ts'
import { type Encolador, encolarCancelacionItem } from '@/pos/offline/encolar.ts'
import { avisar } from '@/ui/avisos.tsx'

export interface Anulacion {
  readonly cuenta: CuentaAbierta
  readonly renglon: RenglonPedido
  readonly pin: string
  readonly motivo: string
  readonly cantidad: number
  readonly gestor: (Encolador & { readonly cola: { readonly ops: readonly OperacionCola[] } }) | null
}

/**
 * The lines that come off together: a paid one of a promotion takes along what it gives away. That comes first: the backend takes
 * none off that still gives something away. What is free goes alone: the guests have the rest.
 */
export function loQueVaJunto(
  { orders }: Pick<CuentaAbierta, 'orders'>,
  renglon: RenglonPedido,
): readonly RenglonPedido[] {
  const { promo_grupo: grupo } = renglon
  const pedido = orders.find(({ order_items }) => order_items.some(({ id }) => id === renglon.id))
  if (!pedido || !grupo || Number(renglon.unit_price) === 0) return [renglon]
  const gratis = pedido.order_items.filter(
    ({ promo_grupo, unit_price }) => promo_grupo === grupo && Number(unit_price) === 0,
  )
  return [...gratis, renglon]
}

/**
 * Takes so many pieces of a line off its account, or the promotion to which it belongs, in the backend or by this till's
 * queue. Rejects with what the cashier is to read.
 */
export async function anularRenglon(anulacion: Anulacion): Promise<{ readonly enCola: boolean }> {
  const juntos = loQueVaJunto(anulacion.cuenta, anulacion.renglon)
  let enCola = false
  for (const renglon of juntos) {
    const cantidad = juntos.length > 1 ? renglon.quantity : anulacion.cantidad
    if (await anularUno({ ...anulacion, renglon, cantidad })) enCola = true
  }
  avisarAnulacion(anulacion, juntos, enCola)
  return { enCola }
}

/** Whether it waits in the queue. */
async function anularUno(anulacion: Anulacion): Promise<boolean> {
  const { cuenta, renglon, gestor } = anulacion
  const pedido = cuenta.orders.find(({ order_items }) => order_items.some(({ id }) => id === renglon.id))
  if (!pedido) throw new Error('No se pudo eliminar el producto')
  // The id is made before the first attempt: where only its answer was lost, the queue repeats the same void, not
  // another.
  const opId = nuevoUuid()

  const detrasDeLaCola =
    !leerConexion().enLinea ||
    pedido.offline ||
    tieneOperacionesPendientes(gestor?.cola.ops ?? [], [pedido.id])
  const enCola = detrasDeLaCola || !(await anularEnBackend(anulacion, opId))
  const datos = {
    itemId: renglon.id,
    orderId: pedido.id,
    pin: anulacion.pin,
    reason: anulacion.motivo,
    cantidad: anulacion.cantidad,
    vistos: renglon.quantity,
    nombre: renglon.product_name,
    unitPrice: Number(renglon.unit_price),
    opId,
  }
  if (enCola) {
    if (!gestor) throw new Error('No se pudo abrir la cola local')
    await encolarCancelacionItem(gestor, datos)
  } else if (gestor) {
    // Noted in the queue as done: the network may go before the account is read again, and the customer would pay for
    // the dish. If the note fails, the void stands all the same.
    await encolarCancelacionItem(gestor, { ...datos, hecha: true }).catch(() => {})
  }
  return enCola
}

/** False when the backend cannot be reached. */
async function anularEnBackend(
  { renglon, pin, motivo, cantidad }: Anulacion,
  opId: string,
): Promise<boolean> {
  const { error, status } = await rpcSeguro('void_order_item', {
    p_item_id: renglon.id,
    p_pin: pin,
    p_reason: motivo,
    p_cantidad: cantidad,
    p_op_id: opId,
    p_visto: { cantidad: renglon.quantity },
  })
  if (!error) return true
  if (esCambio(error)) throw error
  if (!esErrorTransitorio(error, status)) throw new Error(error.message || 'No se pudo eliminar el producto')
  marcarSinConexion()
  return false
}

function avisarAnulacion(
  { cuenta, renglon, cantidad }: Anulacion,
  juntos: readonly RenglonPedido[],
  enCola: boolean,
): void {
  const { product_name: nombre, quantity } = renglon
  const que =
    juntos.length > 1
      ? `${juntos.map(({ product_name }) => product_name).join(' + ')} eliminados`
      : cantidad < quantity
        ? `${cantidad} de ${quantity} ${nombre} eliminado${cantidad > 1 ? 's' : ''}`
        : `${nombre} eliminado`
  const frases = [
    `${que} de la comanda`,
    ...(enCola ? ['El PIN se valida al sincronizar'] : []),
    ...(cuenta.paidOnline ? ['Lo que el cliente pagó de más regresa solo a su tarjeta'] : []),
  ]
  avisar.exito(enCola ? 'Cancelación guardada sin internet' : 'Producto eliminado', {
    descripcion: `${frases.join('. ')}${frases.length > 1 ? '.' : ''}`,
  })
}
