import type { PiezaArmada } from '@/menu/armado/Armado.ts'
import type { Proteina } from '@/pos/catalogo/ProductoCatalogo.ts'

export interface PromocionElegida {
  readonly id: string
  readonly name: string
  readonly price: number | string | null
  readonly promotion_type: string | null
}

/** What the buyer chose for a dish of a promotion. */
export interface HechoCon {
  readonly proteina?: Proteina
  /** What goes into a tray or combo. */
  readonly piezas?: readonly PiezaArmada[]
}

/**
 * What each product of a promotion carries of its price: of equally cheap ones, the one chosen first is free. As
 * everywhere, a dish costs what its protein does. The backend knows the same rule as `preciar`.
 */
export function repartirPromocion(
  promocion: Pick<PromocionElegida, 'price' | 'promotion_type'>,
  productos: readonly { readonly price: number | string }[],
  hechos: readonly HechoCon[] = [],
): readonly { readonly precio: number; readonly gratis: boolean }[] {
  const precios = productos.map(({ price }, lugar) => Number(hechos[lugar]?.proteina?.price ?? price))
  if (promocion.promotion_type === 'discount_cheapest') {
    const gratis = precios.indexOf(Math.min(...precios))
    return precios.map((precio, lugar) =>
      lugar === gratis ? { precio: 0, gratis: true } : { precio, gratis: false },
    )
  }
  return precios.map((_, lugar) => ({
    precio: lugar === 0 ? Number(promocion.price ?? 0) : 0,
    gratis: false,
  }))
}

/** A dish as the bill names it when it belongs to a promotion. */
export function nombreEnPromocion(platillo: string, promocion: string, gratis: boolean): string {
  return `${platillo} (${gratis ? 'GRATIS - ' : ''}${promocion})`
}

/** What the kitchen reads on a line of a promotion. */
export function notaDePromocion({ name }: Pick<PromocionElegida, 'name'>, nota: string | undefined): string {
  return `Promoción: ${name}${nota ? ` | ${nota}` : ''}`
}
