import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { CopiaMenu } from '@/core/local/menuGuardado.ts'
import { type ProductoCatalogo, precioDesde } from '@/pos/catalogo/ProductoCatalogo.ts'

export interface SeccionMenu {
  readonly id: string
  readonly name: string
  /** The section's heading, where that is more than the name and the number of dishes. */
  readonly titulo?: string
  /** The icon's name as stored with the category. */
  readonly icon: string | null
  readonly productos: readonly ProductoCatalogo[]
}

export const MAS_PEDIDOS = { id: 'mas-pedidos', name: 'Más pedidos', minimo: 3, maximo: 8 } as const

export const porNombre = new Intl.Collator('es').compare

/** The categories that sell something, each with its dishes by name. */
export function seccionesPorCategoria(
  categorias: CopiaMenu['categorias'],
  productos: readonly ProductoCatalogo[],
): readonly SeccionMenu[] {
  return categorias
    .map(({ id, name, icon }) => ({
      id,
      name,
      icon,
      productos: productos
        .filter(({ category_id }) => category_id === id)
        .sort((uno, otro) => porNombre(uno.name, otro.name)),
    }))
    .filter((seccion) => seccion.productos.length > 0)
}

/**
 * The section of the dishes that are ordered most, which comes first; null where the menu has so few of them left that
 * it would be chance.
 */
export function seccionMasPedidos(
  ids: readonly string[],
  productos: readonly ProductoCatalogo[],
): SeccionMenu | null {
  const porId = new Map(productos.map((producto) => [producto.id, producto]))
  const pedidos = ids.flatMap((id) => porId.get(id) ?? []).slice(0, MAS_PEDIDOS.maximo)
  if (pedidos.length < MAS_PEDIDOS.minimo) return null
  return { id: MAS_PEDIDOS.id, name: MAS_PEDIDOS.name, icon: null, productos: pedidos }
}

export function etiquetaPrecioProducto(producto: ProductoCatalogo): string {
  const precio = formatearImporte(precioDesde(producto))
  return (producto.proteins?.length ?? 0) > 1 ? `Desde ${precio}` : precio
}
