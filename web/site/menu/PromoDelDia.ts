import { unirConY } from '@/core/texto/unirConY.ts'
import type { CartaDelSitio } from '@/site/menu/cartaDelSitio.ts'
import type { ProductoPublico } from '@/site/menu/MenuPublico.ts'

export interface PromoDelDia {
  readonly id: string
  /** "3×2", or the name of a promotion that has no such figures. */
  readonly oferta: string
  /** How many dishes one has to take. */
  readonly cuantos: string
  /** "para recoger y a domicilio". */
  readonly canales: string
  readonly products: readonly ProductoPublico[]
}

const OFERTA = /(\d+)\s*[x×]\s*(\d+)/i
const CUANTOS_POR_OMISION = '3'

/** Today's promotion of the kind that gives the cheapest dish away, dearest dishes first. */
export function promoDelDia({ promociones, platillos }: CartaDelSitio, dia: string): PromoDelDia | null {
  const promo = promociones.find(({ valid_days }) => valid_days.includes(dia))
  if (!promo) return null
  const [, lleva, paga] = OFERTA.exec(promo.name) ?? []
  const products = platillos
    .filter(({ id }) => promo.platillos.includes(id))
    // They show their own price, whatever there is to choose.
    .map(({ proteins: _, ...platillo }) => ({ ...platillo, slug: null, etiqueta: null, price_before: null }))
    .sort((uno, otro) => otro.price - uno.price)
  if (products.length === 0) return null
  return {
    id: promo.id,
    oferta: lleva ? `${lleva}×${paga}` : promo.name,
    cuantos: lleva ?? CUANTOS_POR_OMISION,
    canales: unirConY([
      ...(promo.valid_dine_in ? ['en sucursal'] : []),
      ...(promo.valid_pickup ? ['para recoger'] : []),
      ...(promo.valid_delivery ? ['a domicilio'] : []),
    ]),
    products,
  }
}
