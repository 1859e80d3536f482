import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { PiezaArmada } from '@/menu/armado/Armado.ts'
import type { ProductoCatalogo, Proteina } from '@/pos/catalogo/ProductoCatalogo.ts'
import { contarPiezas } from '@/pos/catalogo/productosPorPiezas.ts'
import { cambiarCantidad } from '@/pos/ticket/cambiarCantidad.ts'
import { type HechoCon, type PromocionElegida, repartirPromocion } from '@/pos/ticket/repartirPromocion.ts'
import type { LineaComanda } from '@/service/comanda/LineaComanda.ts'

// The lines of a round, each function giving them anew after one thing that the waiter does.

export type Ronda = readonly LineaComanda[]

/** One more of a dish: on its line when it is to be made alike, else on a line of its own. */
export function agregarALaRonda(
  ronda: Ronda,
  product: ProductoCatalogo,
  protein: Proteina | null,
  notes: string,
  armado?: readonly PiezaArmada[],
): Ronda {
  const igual = ronda.find(
    (linea) =>
      !linea.promocion &&
      linea.product.id === product.id &&
      linea.notes === notes &&
      linea.protein?.id === protein?.id,
  )
  return igual
    ? cambiarCantidad(ronda, igual.id, 1)
    : [
        ...ronda,
        { id: nuevoUuid(), product, quantity: 1, notes, protein, promocion: null, ...(armado && { armado }) },
      ]
}

export function agregarPromocionALaRonda(
  ronda: Ronda,
  promocion: PromocionElegida,
  productos: readonly ProductoCatalogo[],
  notas: readonly string[],
  hechos: readonly HechoCon[] = [],
): Ronda {
  const grupo = `promo-${nuevoUuid()}`
  const reparto = repartirPromocion(promocion, productos, hechos)
  return [
    ...ronda,
    ...reparto.map((parte, lugar) => ({
      id: nuevoUuid(),
      product: productos[lugar] as ProductoCatalogo,
      quantity: 1,
      notes: notas[lugar] ?? '',
      protein: hechos[lugar]?.proteina ?? null,
      promocion: { ...parte, id: promocion.id, nombre: promocion.name, grupo },
      ...(hechos[lugar]?.piezas && { armado: hechos[lugar].piezas }),
    })),
  ]
}

/** Takes back the last press of a dish; promotions stay as they were put together. */
export function quitarUno(ronda: Ronda, productId: string): Ronda {
  const ultima = ronda.findLast(({ product, promocion }) => product.id === productId && !promocion)
  return ultima ? cambiarCantidad(ronda, ultima.id, -1) : ronda
}

/** The lines of a promotion go together: the kitchen would get its free dishes without the paid one. */
export function quitarLinea(ronda: Ronda, id: string): Ronda {
  const grupo = ronda.find((linea) => linea.id === id)?.promocion?.grupo
  return ronda.filter((linea) => linea.id !== id && (!grupo || linea.promocion?.grupo !== grupo))
}

export function anotarLinea(ronda: Ronda, id: string, notes: string): Ronda {
  return ronda.map((linea) => (linea.id === id ? { ...linea, notes } : linea))
}

/** How many pieces of each product are on the round, for the menu to show. */
export function piezasPorProducto(ronda: Ronda): ReadonlyMap<string, number> {
  return contarPiezas(ronda.map(({ product, quantity }) => ({ product_id: product.id, quantity })))
}
