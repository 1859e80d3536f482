/*
 * Prices the lines of a ticket from the menu copy on the device, so that an order can be sold
 * without network. Lines that share a `promo_grupo` are priced together by their promotion; the
 * others are priced one by one, by protein or by product. The result keeps the order and number of
 * the lines given.
 */
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { CopiaMenu } from '@/core/local/menuGuardado.ts'
import type { PiezaArmada } from '@/menu/armado/Armado.ts'
import { nombreEnPromocion, repartirPromocion } from '@/pos/ticket/repartirPromocion.ts'

/** A line of the ticket, with the price and the name that the ticket showed. */
export interface LineaOffline {
  readonly product_id: string
  readonly quantity: number
  readonly notes?: string | null
  readonly protein_id?: string | null
  /**
   * Read here only for a line that also has a `promo_grupo`.
   */
  readonly promo_id?: string | null
  readonly promo_grupo?: string | null
  readonly armado?: readonly PiezaArmada[] | null
  readonly unit_price?: number | null
  readonly nombre?: string | null
}

export interface LineaConPrecio {
  readonly precio: number
  readonly nombre: string
  /**
   * Whole, and at least 1.
   */
  readonly cantidad: number
}

/** What each line costs by the menu that the device holds. Where the menu does not tell, the ticket does. */
export function preciosOffline(
  lineas: readonly LineaOffline[],
  menu: CopiaMenu | null | undefined,
): LineaConPrecio[] {
  // Without a menu the maps are empty, and each line falls back on its ticket.
  const productos = new Map(menu?.productos.map((producto) => [producto.id, producto]))
  const proteinas = new Map(menu?.proteinas.map((proteina) => [proteina.id, proteina]))
  const promociones = new Map(menu?.promociones.map((promocion) => [promocion.id, promocion]))

  const precioDe = (linea: LineaOffline) =>
    Number(
      proteinas.get(linea.protein_id ?? '')?.price ??
        productos.get(linea.product_id)?.price ??
        linea.unit_price ??
        0,
    )

  function enPromocion(linea: LineaOffline, nombre: string): Omit<LineaConPrecio, 'cantidad'> {
    const promocion = promociones.get(linea.promo_id ?? '')
    // A promotion that the menu lacks cannot be shared out, so the line keeps the price that the
    // ticket showed.
    if (!promocion) return { precio: linea.unit_price ?? 0, nombre: linea.nombre || nombre }
    const grupo = lineas.filter(({ promo_grupo }) => promo_grupo === linea.promo_grupo)
    const partes = repartirPromocion(
      promocion,
      grupo.map((una) => ({ price: precioDe(una) })),
    )
    // Parts are matched to lines by position, and `indexOf` compares by identity: `linea` must be
    // the very object from `lineas`, not a copy.
    const { precio, gratis } = partes[grupo.indexOf(linea)] ?? { precio: 0, gratis: false }
    return { precio, nombre: nombreEnPromocion(nombre, promocion.name, gratis) }
  }

  function suelta(linea: LineaOffline, nombre: string): Omit<LineaConPrecio, 'cantidad'> {
    const proteina = proteinas.get(linea.protein_id ?? '')
    if (proteina) return { precio: Number(proteina.price), nombre: `${nombre} (${proteina.name})` }
    // A protein that the menu lacks does not get the bare product's price, which may differ from
    // what the ticket showed.
    if (!linea.protein_id && productos.has(linea.product_id)) return { precio: precioDe(linea), nombre }
    return { precio: linea.unit_price ?? 0, nombre: linea.nombre || nombre }
  }

  return lineas.map((linea) => {
    const base = productos.get(linea.product_id)?.name || linea.nombre || 'Producto'
    const { precio, nombre } = linea.promo_grupo ? enPromocion(linea, base) : suelta(linea, base)
    // 2.6 becomes 3; 0, NaN and negative quantities become 1.
    const cantidad = linea.promo_grupo ? 1 : Math.max(1, Math.round(linea.quantity) || 1)
    return { precio: redondearCentavos(precio), nombre, cantidad }
  })
}
