import type { ArmadoElegido } from '@/menu/armado/Armado.ts'
import type { ProductoCatalogo, Proteina } from '@/pos/catalogo/ProductoCatalogo.ts'
import { cambiarCantidad } from '@/pos/ticket/cambiarCantidad.ts'
import type { LineaTicket } from '@/pos/ticket/LineaTicket.ts'
import {
  type HechoCon,
  nombreEnPromocion,
  notaDePromocion,
  type PromocionElegida,
  repartirPromocion,
} from '@/pos/ticket/repartirPromocion.ts'

interface ProductoVendible {
  readonly id: string
  readonly name: string
  readonly price: number | string
}

/**
 * One more of a product. Presses of the same product add up on one line, as long as nobody wrote another note on it;
 * what the buyer put together (`armado`) always stands alone.
 */
export function agregarProducto(
  lineas: readonly LineaTicket[],
  producto: ProductoVendible,
  proteina?: Proteina | null,
  armado?: ArmadoElegido | null,
): LineaTicket[] {
  const name = proteina ? `${producto.name} (${proteina.name})` : producto.name
  const notes = armado?.texto || proteina?.name
  const igual = armado
    ? undefined
    : lineas.find(
        (linea) =>
          linea.product_id === producto.id &&
          linea.name === name &&
          !linea.promo_grupo &&
          (linea.notes ?? '') === (proteina?.name ?? ''),
      )
  if (igual) return cambiarCantidad(lineas, igual.id, 1)
  return [
    ...lineas,
    {
      id: `temp-${Date.now()}-${Math.random()}`,
      product_id: producto.id,
      name,
      quantity: 1,
      unit_price: Number(proteina?.price ?? producto.price),
      protein_id: proteina?.id ?? null,
      ...(notes && { notes }),
      ...(armado && { armado: armado.piezas }),
    },
  ]
}

/** The lines at what the menu says by now: that is what the backend sells at. Promotions keep what they were put together for. */
export function conPreciosDeHoy(
  lineas: readonly LineaTicket[],
  productos: readonly Pick<ProductoCatalogo, 'id' | 'price' | 'proteins'>[],
): readonly LineaTicket[] {
  const precioDe = ({ product_id, protein_id, unit_price, promo_grupo }: LineaTicket): number => {
    const producto = promo_grupo ? undefined : productos.find(({ id }) => id === product_id)
    const hecho = protein_id ? producto?.proteins?.find(({ id }) => id === protein_id) : producto
    return Number(hecho?.price ?? unit_price)
  }
  // The same list where nothing changed: another one is another order.
  if (lineas.every((linea) => precioDe(linea) === linea.unit_price)) return lineas
  return lineas.map((linea) => ({ ...linea, unit_price: precioDe(linea) }))
}

/** The lines of one promotion. */
export function agregarPromocion(
  lineas: readonly LineaTicket[],
  promocion: PromocionElegida,
  productos: readonly ProductoVendible[],
  notas: readonly string[],
  hechos: readonly HechoCon[] = [],
): LineaTicket[] {
  const ahora = Date.now()
  const azar = Array.from({ length: 6 }, () => Math.floor(Math.random() * 36).toString(36)).join('')
  const reparto = repartirPromocion(promocion, productos, hechos)
  return [
    ...lineas,
    ...productos.map((producto, lugar) => ({
      id: `promo-${ahora}-${lugar}-${Math.random()}`,
      product_id: producto.id,
      name: nombreEnPromocion(producto.name, promocion.name, Boolean(reparto[lugar]?.gratis)),
      quantity: 1,
      unit_price: reparto[lugar]?.precio ?? 0,
      notes: notaDePromocion(promocion, notas[lugar]),
      protein_id: hechos[lugar]?.proteina?.id ?? null,
      ...(hechos[lugar]?.piezas && { armado: hechos[lugar].piezas }),
      promo_id: promocion.id,
      promo_grupo: `promo-${ahora}-${azar}`,
    })),
  ]
}

/** The lines of a promotion go together: the paid one alone would leave its free ones behind. */
export function quitarLinea(lineas: readonly LineaTicket[], id: string): LineaTicket[] {
  const grupo = lineas.find((linea) => linea.id === id)?.promo_grupo
  return lineas.filter((linea) => linea.id !== id && (!grupo || linea.promo_grupo !== grupo))
}

export function anotarLinea(lineas: readonly LineaTicket[], id: string, texto: string): LineaTicket[] {
  return lineas.map((linea) => {
    if (linea.id !== id) return linea
    const { notes: _, ...sinNota } = linea
    return texto.trim() ? { ...sinNota, notes: texto.trim() } : sinNota
  })
}

export function esGratis(linea: LineaTicket): boolean {
  return linea.unit_price === 0 && Boolean(linea.notes?.includes('Promoción'))
}
