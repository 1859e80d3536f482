import type { Fila } from '@/core/backend/Fila.ts'
import type { CopiaMenu } from '@/core/local/menuGuardado.ts'
import { agotadoEnSucursal } from '@/menu/disponibilidad/agotadoEnSucursal.ts'

export type Proteina = CopiaMenu['proteinas'][number]

/** A product as the till sells it. */
export type ProductoCatalogo = Fila<'products'> & {
  /**
   * What the buyer chooses among; the choice's price replaces the product's. Absent when there is nothing to choose.
   */
  readonly proteins?: readonly Proteina[]
  /** Whether the buyer puts the product together. */
  readonly se_arma: boolean
}

/** What the branch can sell today, in menu order. */
export function productosDelMenu(menu: CopiaMenu, sucursal: string | null): ProductoCatalogo[] {
  const proteinas = new Map<string, Proteina[]>()
  for (const proteina of menu.proteinas) {
    const delProducto = proteinas.get(proteina.product_id)
    const conPrecio = { ...proteina, price: Number(proteina.price) }
    if (delProducto) delProducto.push(conPrecio)
    else proteinas.set(proteina.product_id, [conPrecio])
  }
  const armados = new Set(menu.armados)
  return menu.productos
    .filter((producto) => !agotadoEnSucursal(producto, sucursal))
    .map((producto) => {
      const proteins = proteinas.get(producto.id)
      return { ...producto, se_arma: armados.has(producto.id), ...(proteins && { proteins }) }
    })
}

/** What a press on the product costs at least. */
export function precioDesde(producto: ProductoCatalogo): number {
  return producto.proteins ? Math.min(...producto.proteins.map(({ price }) => price)) : Number(producto.price)
}
