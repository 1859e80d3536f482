import { zonaReconocida } from '@/core/empresa/ajusteReconocido.ts'
import { zonaHorariaEmpresa } from '@/core/empresa/empresaActual.ts'
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { horasDePedidos } from '@/core/pedidos/horasDePedidos.ts'
import {
  type CanalPromocion,
  momentoEnZona,
  promocionVigente,
  type TerminosPromocion,
} from '@/menu/promociones/promocionVigente.ts'
import type { CartaDelSitio, Oferta } from '@/site/menu/cartaDelSitio.ts'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'
import { platillosDeCarta } from '@/site/menu/menuDeCarta.ts'
import { sucursalesWeb } from '@/site/sucursales/sucursalesWeb.ts'

const CANALES = ['dine_in', 'pickup', 'delivery'] as const

/** A promotion that gives the cheapest of some dishes away, at a moment at which it does. */
export interface RegaloDeHoy extends Oferta {
  /** How many dishes one has to take. */
  readonly cuantos: number
  readonly canales: readonly CanalPromocion[]
  /** Whether an order from the site gets it. */
  readonly enLinea: boolean
  /** Those that can be had, the dearest first. */
  readonly products: readonly ProductoPublico[]
}

/** Where the promotion holds, as far as the restaurant sells there. */
export function canalesDeOferta(oferta: TerminosPromocion): readonly CanalPromocion[] {
  return CANALES.filter(
    (canal) => oferta[`valid_${canal}`] && (canal !== 'delivery' || seOfrece('domicilio')),
  )
}

/**
 * What may be promised at this moment: it counts by the clock of every branch that sells on the site, since nobody knows yet
 * which of them will make the order. Those that the site's own orders get come first.
 */
export function regalosDeHoy(carta: CartaDelSitio, ahora: number): readonly RegaloDeHoy[] {
  const deSucursales = sucursalesWeb(carta.sucursales).map(({ timezone, ajustes }) =>
    momentoEnZona(zonaReconocida(timezone) ?? zonaHorariaEmpresa(), ahora, {
      ...horasDePedidos(ajustes),
      cajas: [],
    }),
  )
  const momentos = deSucursales.length > 0 ? deSucursales : [momentoEnZona(zonaHorariaEmpresa(), ahora)]
  const platillos = platillosDeCarta(carta)
    .map((platillo) => ({ ...platillo, slug: null, etiqueta: null, price_before: null }))
    .sort((uno, otro) => otro.price - uno.price)
  return carta.ofertas
    .flatMap((oferta) => {
      const { regalo } = oferta
      const products = platillos.filter(({ id }) => regalo?.platillos.includes(id))
      const canales = canalesDeOferta(oferta).filter((canal) =>
        momentos.every((momento) => promocionVigente(oferta, canal, momento)),
      )
      if (!regalo || products.length === 0 || canales.length === 0) return []
      const enLinea = canales.includes('delivery') || (canales.includes('pickup') && seOfrece('recoger'))
      return [{ ...oferta, cuantos: regalo.cuantos, canales, enLinea, products }]
    })
    .sort((uno, otro) => Number(otro.enLinea) - Number(uno.enLinea))
}

/** By dish, the name of the promotion that an order from the site gets with it. */
export function insigniasDe(regalos: readonly RegaloDeHoy[]): ReadonlyMap<string, string> {
  const insignias = new Map<string, string>()
  for (const { name, enLinea, products } of regalos) {
    for (const { id } of enLinea ? products : []) if (!insignias.has(id)) insignias.set(id, name)
  }
  return insignias
}
