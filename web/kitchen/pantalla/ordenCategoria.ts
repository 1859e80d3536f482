import type { PlatilloCocina } from '@/kitchen/comandas/ComandaPantalla.ts'
import type { ProductoCocina } from '@/kitchen/comandas/vaAlArea.ts'

interface Carta {
  readonly productos: ReadonlyMap<string, ProductoCocina>
  /** Names by id. */
  readonly categorias: ReadonlyMap<string, string>
}

export function categoriaDe({ product_id }: PlatilloCocina, { productos, categorias }: Carta): string | null {
  return categorias.get(productos.get(product_id ?? '')?.category_id ?? '') ?? null
}

/** The place of a category in a round: what the table eats first is cooked first. */
function ordenCategoria(categoria: string | null): number {
  if (categoria === null) return 99
  return { entradas: 0, arroces: 1 }[categoria.toLowerCase()] ?? 10
}

export function ordenarPlatillos(platillos: readonly PlatilloCocina[], carta: Carta): PlatilloCocina[] {
  const orden = (platillo: PlatilloCocina) => ordenCategoria(categoriaDe(platillo, carta))
  return platillos.toSorted((uno, otro) => orden(uno) - orden(otro))
}
