import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { leerDatosSucursal } from '@/core/local/datosSucursal.ts'
import { idDispositivo } from '@/core/local/idDispositivo.ts'
import type { CopiaMenu } from '@/core/local/menuGuardado.ts'
import { protegerPin } from '@/core/local/pinProtegido.ts'
import type { TipoDescuento } from '@/pos/cobro/DescuentoAplicado.ts'
import type { ClienteEnCola, PedidoEnCola } from '@/pos/cola/OperacionCola.ts'
import { descuentoDeTicket, totalLineas } from '@/pos/offline/importesTicket.ts'
import { type LineaOffline, preciosOffline } from '@/pos/offline/preciosOffline.ts'
import type { TipoPedidoRpc } from '@/pos/ticket/LineaTicket.ts'

interface LineaPorEnviar extends LineaOffline {
  readonly id: string
}

export interface DatosPedido {
  readonly branchId: string
  readonly tipo: TipoPedidoRpc
  readonly items: readonly LineaPorEnviar[]
  /** The order that gets a further round; absent for a new order. */
  readonly orderIdDestino?: string | null
  readonly folioDestino?: string | null
  readonly tableId?: string | null
  readonly tableNumber?: number | null
  readonly guests?: number | null
  /** What holds for the whole order. A round repeats its order's, which this device may have to print. */
  readonly notas?: string | null
  /** What the table's other orders say, for a ticket that this device has to print. */
  readonly notasDeMesa?: readonly (string | null)[]
  readonly cliente?: ClienteEnCola | null
  readonly descuento?: {
    /** The discount as chosen: a percentage or an amount. */
    readonly valor: number
    readonly tipo: TipoDescuento
    readonly motivo: string | null
    readonly pin?: string | null
  } | null
  readonly meseroId?: string | null
  readonly meseroNombre?: string | null
  readonly clave: string
  /** What a new order is called, and its round. */
  readonly orderId: string
  readonly batchId: string
}

/** A round goes to an order that exists. */
export function esRonda({ orderIdDestino }: DatosPedido): boolean {
  return Boolean(orderIdDestino)
}

/** The order as the queue keeps it, priced by this menu or, without one, as the ticket was. It has no folio yet. */
export async function armarPedido(
  datos: DatosPedido,
  menu: CopiaMenu | null | undefined,
): Promise<PedidoEnCola> {
  const { branchId, tipo, orderIdDestino } = datos
  const lineas = datos.items.filter((linea) => linea.product_id && linea.quantity > 0)
  if (lineas.length === 0) throw new Error('El pedido no tiene productos')

  const precios = preciosOffline(lineas, menu)
  const items = precios.map(({ precio, nombre, cantidad }, lugar) => {
    const { id, product_id, notes, protein_id, promo_id, promo_grupo, armado } = lineas[
      lugar
    ] as LineaPorEnviar
    return {
      id,
      product_id,
      quantity: cantidad,
      notes: notes?.trim() || null,
      protein_id: protein_id || null,
      promo_id: (promo_grupo && promo_id) || null,
      promo_grupo: promo_grupo || null,
      precio_cliente: precio,
      nombre,
      ...(armado && { armado: armado.map((pieza) => ({ ...pieza })) }),
    }
  })
  const elegido = esRonda(datos) ? null : datos.descuento
  const descuento_monto = descuentoDeTicket(totalLineas(precios), elegido?.tipo, elegido?.valor)
  const descuento = descuento_monto > 0 ? elegido : null

  return {
    order_id: orderIdDestino || datos.orderId,
    batch_id: datos.batchId,
    clave: datos.clave,
    branch_id: branchId,
    tipo,
    items,
    table_id: (tipo === 'mesa' && datos.tableId) || null,
    table_number: (tipo === 'mesa' && datos.tableNumber) || null,
    guests: datos.guests || null,
    notas: datos.notas?.trim() || null,
    cliente: datos.cliente ?? null,
    envio: !esRonda(datos) && tipo === 'domicilio' ? await costoDeEnvio(branchId) : 0,
    descuento: elegido?.valor || 0,
    descuento_tipo: descuento?.tipo ?? null,
    descuento_motivo: descuento?.motivo ?? null,
    descuento_monto,
    ...(descuento?.pin && { pin_descuento: await protegerPin(descuento.pin) }),
    folio: null,
    device_id: idDispositivo(),
    creado_en: momentoServidor(),
    mesero_id: datos.meseroId ?? null,
    mesero_nombre: datos.meseroNombre ?? null,
  }
}

/** With the delivery fee, before the discount. */
export function totalPedido({ items, envio }: PedidoEnCola): number {
  const lineas = items.map(({ precio_cliente, quantity }) => ({ precio: precio_cliente, cantidad: quantity }))
  return totalLineas(lineas, envio)
}

async function costoDeEnvio(branchId: string): Promise<number> {
  return redondearCentavos((await leerDatosSucursal(branchId))?.delivery_fee ?? 0)
}
