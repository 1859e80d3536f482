import { leerConexion } from '@/core/conexion/conexion.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { protegerPin } from '@/core/local/pinProtegido.ts'
import { tieneOperacionesPendientes } from '@/pos/cola/consultasCola.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { hacer } from '@/pos/cola/hacer.ts'
import type { CuentaAbierta, RenglonPedido } from '@/pos/cuentas/CuentaAbierta.ts'
import { avisar } from '@/ui/avisos.tsx'

export interface Anulacion {
  readonly cuenta: CuentaAbierta
  readonly renglon: RenglonPedido
  readonly pin: string
  readonly motivo: string
  readonly cantidad: number
  readonly gestor: GestorSincronizacion | null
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
async function anularUno({ cuenta, renglon, pin, motivo, cantidad, gestor }: Anulacion): Promise<boolean> {
  const pedido = cuenta.orders.find(({ order_items }) => order_items.some(({ id }) => id === renglon.id))
  if (!pedido) throw new Error('No se pudo eliminar el producto')
  const payload = {
    item_id: renglon.id,
    order_id: pedido.id,
    pin: await protegerPin(pin),
    reason: motivo,
    cantidad,
    vistos: renglon.quantity,
    nombre: renglon.product_name,
    unit_price: Number(renglon.unit_price),
    creado_en: momentoServidor(),
  }
  const porCola =
    !leerConexion().enLinea ||
    Boolean(pedido.offline) ||
    tieneOperacionesPendientes(gestor?.cola.ops ?? [], [pedido.id])
  const { hecho } = await hacer(gestor, { tipo: 'cancelar_item', payload }, { porCola })
  return hecho === null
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
