import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { type CategoriaPublica, type ProductoPublico, visibleEnWeb } from '@/site/menu/MenuPublico.ts'
import { sucursalesWeb } from '@/site/sucursales/sucursalesWeb.ts'

const COLUMNAS_PRODUCTO =
  `id, slug, name, description, price, price_before, image_url, category_id, is_featured,
  etiqueta, no_disponible_en, proteins:product_proteins (id, name, price), armado:product_armado (product_id)` as const

/** The categories in the restaurant's order, without those of which nothing can be ordered now. */
export async function leerMenuPublico(empresa: string): Promise<readonly CategoriaPublica[]> {
  const [categorias, productos, sucursales] = await Promise.all([
    clienteBackend
      .from('categories')
      .select('id, name, icon, display_order')
      .eq('company_id', empresa)
      .order('display_order')
      .throwOnError(),
    clienteBackend
      .from('products')
      .select(COLUMNAS_PRODUCTO)
      .eq('company_id', empresa)
      .eq('available', true)
      .eq('internal_only', false)
      .eq('proteins.is_active', true)
      .order('name')
      .order('sort_order', { referencedTable: 'proteins' })
      .throwOnError(),
    sucursalesWeb(),
  ])
  const platillos = productos.data
    .filter((producto) => visibleEnWeb(producto, sucursales))
    .map(
      ({ armado, proteins, ...producto }): ProductoPublico => ({
        ...producto,
        ...(proteins.length > 0 && { proteins }),
        se_arma: armado.length > 0,
      }),
    )
    .sort((uno, otro) => Number(otro.is_featured) - Number(uno.is_featured))
  return categorias.data
    .map((categoria) => ({
      ...categoria,
      products: platillos.filter(({ category_id }) => category_id === categoria.id),
    }))
    .filter(({ products }) => products.length > 0)
}
