/*
 * Turns orders into the bill that a table's guests read. `pedidosAbiertosDeMesa` picks the open
 * orders of one table; `resumirCuenta` checks the status itself, sorts by date, merges equal rows
 * through `sumarRenglon` and derives discount, total and suggested tips from the sum of the lines.
 * Nothing is kept between calls, and the orders passed in are not changed.
 */
import { type PropinaSugerida, propinasSugeridas } from '@/core/dinero/propinasSugeridas.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { ESTADOS_ABIERTOS } from '@/pos/cuentas/estadosAbiertos.ts'

/**
 * Typed as a set of plain strings, so that `has` accepts whatever status an order carries.
 */
const ABIERTOS = new Set<string>(ESTADOS_ABIERTOS)

interface RenglonDeMesa {
  readonly product_id?: string | null
  readonly product_name: string
  readonly quantity: number
  readonly unit_price: number
  readonly subtotal?: number | null
  readonly notes?: string | null
  readonly created_at?: string | null
}

/** An open order as the bill reads it. */
export interface PedidoDeMesa {
  readonly status: string
  readonly table_id?: string | null
  readonly is_takeaway?: boolean | null
  readonly created_at?: string | null
  readonly waiter_id?: string | null
  readonly discount_amount?: number | null
  readonly discount_reason?: string | null
  readonly order_items?: readonly RenglonDeMesa[] | null
}

export interface LineaCuenta {
  readonly clave: string
  readonly nombre: string
  readonly cantidad: number
  readonly precioUnitario: number
  readonly total: number
  readonly notas: string | null
}

/** The bill that the guests of a table read. */
export interface ResumenCuenta {
  readonly lineas: readonly LineaCuenta[]
  readonly subtotal: number
  readonly descuento: number
  readonly motivoDescuento: string | null
  readonly total: number
  readonly propinas: readonly PropinaSugerida[]
  readonly meseroId: string | null
}

/**
 * Takeaway orders are left out even when they carry this table's id.
 */
export function pedidosAbiertosDeMesa<Pedido extends PedidoDeMesa>(
  pedidos: readonly Pedido[],
  mesaId: string,
): Pedido[] {
  return pedidos.filter(
    (pedido) => pedido.table_id === mesaId && !pedido.is_takeaway && ABIERTOS.has(pedido.status),
  )
}

export function resumirCuenta(pedidos: readonly PedidoDeMesa[]): ResumenCuenta {
  // Oldest first: this settles the order of the lines, which discount reason is shown and whose
  // waiter id the bill carries.
  const abiertos = porFecha(pedidos.filter(({ status }) => ABIERTOS.has(status)))
  const lineas = new Map<string, LineaCuenta>()
  let descontado = 0
  let motivo: string | null = null
  for (const pedido of abiertos) {
    const descuentoDelPedido = pedido.discount_amount ?? 0
    descontado += descuentoDelPedido
    // Discounts add up, but one reason is shown: that of the latest order that has both a discount
    // and a reason.
    if (descuentoDelPedido > 0 && pedido.discount_reason) motivo = pedido.discount_reason
    for (const renglon of porFecha(pedido.order_items ?? [])) sumarRenglon(lineas, renglon)
  }

  const subtotal = redondearCentavos([...lineas.values()].reduce((suma, { total }) => suma + total, 0))
  // Limited by the subtotal, so the total cannot fall below 0, and a negative sum of discounts
  // does not raise the bill.
  const descuento = redondearCentavos(Math.min(Math.max(descontado, 0), subtotal))
  const total = redondearCentavos(subtotal - descuento)
  return {
    lineas: [...lineas.values()],
    subtotal,
    descuento,
    motivoDescuento: descuento > 0 ? motivo : null,
    total,
    propinas: propinasSugeridas(total),
    meseroId: abiertos.find(({ waiter_id }) => waiter_id)?.waiter_id ?? null,
  }
}

/** What was ordered twice at the same price and with the same note reads as one line. */
function sumarRenglon(lineas: Map<string, LineaCuenta>, renglon: RenglonDeMesa): void {
  const cantidad = renglon.quantity
  // Written as a negation so that NaN is turned away along with 0 and negative quantities; the
  // division below needs a quantity above 0.
  if (!(cantidad > 0)) return
  // A stored subtotal wins over the unit price, even when it is 0. The price per piece is then
  // derived from it: 100 for 2 pieces gives 50.
  const monto = typeof renglon.subtotal === 'number' ? renglon.subtotal : renglon.unit_price * cantidad
  const precioUnitario = redondearCentavos(monto / cantidad)
  const nombre = renglon.product_name.trim()
  const notas = renglon.notes?.trim() || null
  // The price is part of the key, so a dish that was sold at two prices gets two lines.
  const clave = [
    renglon.product_id || nombre.toLowerCase(),
    nombre,
    precioUnitario.toFixed(2),
    notas ?? '',
  ].join('|')
  const anterior = lineas.get(clave)
  // Setting a key that exists keeps its place in the Map, so a line stays where its first round
  // put it.
  lineas.set(clave, {
    clave,
    nombre,
    cantidad: (anterior?.cantidad ?? 0) + cantidad,
    precioUnitario,
    total: redondearCentavos((anterior?.total ?? 0) + monto),
    notas,
  })
}

function porFecha<Fechado extends { readonly created_at?: string | null }>(
  lista: readonly Fechado[],
): Fechado[] {
  const fecha = ({ created_at }: Fechado) => created_at ?? ''
  // Sorts a copy, because `sort` would reorder the caller's list. Dates are compared as text,
  // which follows time only while they share one format; entries without a date come first.
  return [...lista].sort((uno, otro) => (fecha(uno) < fecha(otro) ? -1 : fecha(uno) > fecha(otro) ? 1 : 0))
}
