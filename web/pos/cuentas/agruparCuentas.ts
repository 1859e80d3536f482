import { agrupar } from '@/core/colecciones/agrupar.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { esPagoSaldoLealtad } from '@/core/dinero/saldoLealtad.ts'
import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import { rasgosDeCuenta } from '@/core/pedidos/rasgosDeCuenta.ts'
import { tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import { nombreDePila } from '@/core/texto/nombreDePila.ts'
import { cobroConDescuento } from '@/pos/cobro/cobroConDescuento.ts'
import { todoListo } from '@/pos/cocina/todoListo.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import type { CuentaAbierta, PedidoAbierto } from '@/pos/cuentas/CuentaAbierta.ts'

/** What the open orders themselves do not tell. */
interface Alrededor {
  /** Full names by user id. */
  readonly meseros: ReadonlyMap<string, string>
  /** Orders that a driver has delivered, as far as anybody could ask. */
  readonly entregados: ReadonlySet<string> | null
  /** Orders that the kitchen has finished; null when nobody could ask, and then their status decides. */
  readonly terminados: ReadonlySet<string> | null
  readonly cobrosSinRegistrar?: readonly OperacionCola<'cobrar'>[]
  /** What others have charged on this device, and the backend has not booked. */
  readonly cobrosDeOtros?: readonly OperacionCola<'cobrar'>[]
}

/**
 * The accounts as the cashier charges them: all open orders of a table together, any other order by itself. Delivered
 * ones, whose money is already in the driver's pocket, come first; then the oldest.
 */
export function agruparCuentas(pedidos: readonly PedidoAbierto[], alrededor: Alrededor): CuentaAbierta[] {
  return [...agrupar(pedidos, claveDeCuenta)]
    .map(([key, grupo]) => armarCuenta(key, grupo, alrededor))
    .sort((una, otra) => Number(otra.entregado) - Number(una.entregado) || porAntiguedad(una, otra))
}

export function porAntiguedad(una: CuentaAbierta, otra: CuentaAbierta): number {
  return Date.parse(una.oldestOrderDate) - Date.parse(otra.oldestOrderDate)
}

function claveDeCuenta(pedido: PedidoAbierto): string {
  return pedido.is_takeaway || !pedido.table_id ? `takeaway-${pedido.id}` : `table-${pedido.table_id}`
}

function armarCuenta(
  key: string,
  pedidos: readonly [PedidoAbierto, ...PedidoAbierto[]],
  { meseros, entregados, terminados, cobrosSinRegistrar = [], cobrosDeOtros = [] }: Alrededor,
): CuentaAbierta {
  const [primero] = pedidos
  const rasgos = rasgosDeCuenta(pedidos)
  const web = pedidos.filter(({ source }) => source === 'web')
  // What the customer wrote on the site outweighs what was known before.
  const deQuienPide = <Valor>(leer: (pedido: PedidoAbierto) => Valor | null) =>
    web.map(leer).findLast(Boolean) ?? leer(primero) ?? null
  const esDeAqui = ({ payload }: OperacionCola<'cobrar'>) =>
    pedidos.some(({ id }) => payload.order_ids.includes(id))
  const sumar = (leer: (pedido: PedidoAbierto) => number) =>
    redondearCentavos(pedidos.reduce((suma, pedido) => suma + leer(pedido), 0))
  const sinRegistrar = cobrosSinRegistrar.filter(esDeAqui)
  // A charge's discount takes the place of those that its orders had.
  const rebajado = cobroConDescuento(sinRegistrar)?.payload

  return {
    ...rasgos,
    key,
    tableId: primero.table_id,
    orders: pedidos,
    totalAmount: sumar(({ total }) => Number(total)),
    deliveryFeeTotal: sumar(({ delivery_fee }) => Number(delivery_fee ?? 0)),
    itemsCount: pedidos.reduce((suma, { order_items }) => suma + order_items.length, 0),
    oldestOrderDate: pedidos.reduce(
      (fecha, { created_at }) => (Date.parse(created_at) < Date.parse(fecha) ? created_at : fecha),
      primero.created_at,
    ),
    allReady: todoListo(pedidos, terminados),
    paidOnline: pedidos.some(({ paid_online }) => paid_online),
    customerPhone: deQuienPide(({ customer_phone }) => customer_phone),
    customerAddress: deQuienPide(({ customer_address }) => customer_address),
    customerId: deQuienPide(({ customer_id }) => customer_id),
    orderId: primero.id,
    orderNumber:
      rasgos.orderNumber ??
      pedidos.find(({ offline, order_number }) => offline && order_number)?.order_number ??
      null,
    waiterName: pedidos.map(({ waiter_id }) => meseros.get(waiter_id ?? '')).find(Boolean) ?? null,
    promoDiscount: redondearCentavos(
      sumar(({ id, discount_amount, club_usado }) =>
        rebajado?.order_ids.includes(id) ? 0 : Number(discount_amount) - Number(club_usado),
      ) + (rebajado?.descuento ?? 0),
    ),
    promoDiscountReason:
      rebajado?.descuento_motivo ||
      (pedidos.map(({ discount_reason }) => motivoSinSaldoLealtad(discount_reason)).findLast(Boolean) ??
        null),
    clubPrevio: sumar(({ club_usado }) => Number(club_usado)),
    orderNotes: deQuienPide(({ notes }) => notes),
    driverId: primero.driver_id ?? null,
    entregado: pedidos.some(({ id }) => entregados?.has(id)),
    offline: pedidos.some(({ offline }) => offline),
    cobrosSinRegistrar: sinRegistrar,
    cobroDeOtro: cobrosDeOtros.find(esDeAqui) ?? null,
  }
}

/** The reasons of a discount without the loyalty balance, which is shown by itself. */
export function motivoSinSaldoLealtad(motivo: string | null | undefined): string | null {
  const partes = (motivo ?? '').split(' + ').filter((parte) => parte.trim() && !esPagoSaldoLealtad(parte))
  return partes.join(' + ') || null
}

/** What is still owed before tip and new discounts; never below nothing, and nothing of what was paid online. */
export function porCobrar(cuenta: CuentaAbierta): number {
  if (cuenta.paidOnline) return 0
  return Math.max(0, redondearCentavos(cuenta.totalAmount - cuenta.promoDiscount - cuenta.clubPrevio))
}

/** Of two who are called María the number tells whose account it is. */
export function etiquetaCuenta(cuenta: CuentaAbierta): string {
  if (cuenta.tableNumber) return `Mesa ${cuenta.tableNumber}`
  const nombre = nombreDePila(cuenta.customerName)
  const tipo =
    cuenta.source === 'web' ? 'Web' : cuenta.orderType === 'delivery' ? tiposDePedido.delivery : 'Llevar'
  return [[tipo, folioCorto(cuenta.orderNumber)].filter(Boolean).join(' '), nombre]
    .filter(Boolean)
    .join(' · ')
}
