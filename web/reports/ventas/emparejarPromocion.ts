import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { PromocionesPrecioFijo } from '@/reports/ventas/promocionesPrecioFijo.ts'

interface Renglon {
  readonly id: string
  readonly product_id: string | null
  readonly product_name: string
  readonly quantity: number
  readonly unit_price: number
}

interface Unidad {
  readonly name: string
  readonly price: number
}

interface PromocionEmparejada<R> {
  readonly reason: string
  readonly price: number
  readonly combos: readonly (readonly [Unidad, Unidad])[]
  /** What found no partner. */
  readonly leftover: readonly Unidad[]
  readonly singles: readonly R[]
}

/**
 * Which dishes of an order went together at the promotion's price: the dearest with the next one, and so on. Null where no
 * two of them did, or where that is not what was taken off: the promotion may be one of three dishes, or cost more by now.
 */
export function emparejarPromocion<R extends Renglon>(
  pedido: {
    readonly discount_amount: number
    readonly discount_reason: string | null
    readonly order_items: readonly R[]
  },
  promociones: PromocionesPrecioFijo,
): PromocionEmparejada<R> | null {
  const reason = pedido.discount_reason
  const promocion = reason && pedido.discount_amount > 0 ? promociones.get(reason) : undefined
  if (!reason || !promocion) return null
  const participa = ({ product_id }: R) => product_id !== null && promocion.ids.has(product_id)
  const unidades = pedido.order_items
    .filter(participa)
    .flatMap(({ product_name, unit_price, quantity }) =>
      Array.from({ length: quantity }, () => ({ name: product_name, price: unit_price })),
    )
    .toSorted((una, otra) => otra.price - una.price)
  if (unidades.length < 2) return null
  const combos: [Unidad, Unidad][] = []
  const leftover: Unidad[] = []
  for (let lugar = 0; lugar < unidades.length; lugar += 2) {
    const [una, otra] = unidades.slice(lugar, lugar + 2)
    if (una && otra) combos.push([una, otra])
    else if (una) leftover.push(una)
  }
  const ahorro = combos.flat().reduce((suma, { price }) => suma + price, 0) - combos.length * promocion.price
  if (redondearCentavos(ahorro) !== pedido.discount_amount) return null
  return {
    reason,
    price: promocion.price,
    combos,
    leftover,
    singles: pedido.order_items.filter((renglon) => !participa(renglon)),
  }
}
