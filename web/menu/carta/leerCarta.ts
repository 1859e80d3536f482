import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import type { Insumo } from '@/menu/recetas/costoDeReceta.ts'
import { leerInsumos } from '@/menu/recetas/recetaGuardada.ts'

export type Producto = Fila<'products'>
export type Categoria = Fila<'categories'>
export type Estacion = Pick<Fila<'work_areas'>, 'id' | 'name'>
type PromocionActiva = Pick<Fila<'promotions'>, 'id' | 'name' | 'promotion_type'> & {
  readonly ranuras: readonly Pick<Fila<'promotion_items'>, 'quantity'>[]
}

/** Everything that the administration of the menu works with. */
export interface Carta {
  /** In the order in which customers and waiters see them. */
  readonly categorias: readonly Categoria[]
  /** Sorted by name. */
  readonly productos: readonly Producto[]
  /** The preparation areas that are open, of the branch or else of all. */
  readonly estaciones: readonly Estacion[]
  readonly insumos: readonly Insumo[]
  readonly promociones: readonly PromocionActiva[]
  /** Which product takes part in which promotion, whether the promotion is on or not. */
  readonly participaciones: readonly Fila<'product_promotions'>[]
  /** One for each protein that is offered. */
  readonly proteinas: readonly Pick<Fila<'product_proteins'>, 'product_id'>[]
  readonly recetas: readonly Pick<Fila<'product_recipes'>, 'product_id' | 'ingredient_id' | 'quantity'>[]
}

/** All of it or an error: a list that is missing would pass for an empty one, and a save would make it so. */
export async function leerCarta(empresa: string, sucursal: string | null): Promise<Carta> {
  const estaciones = clienteBackend.from('work_areas').select('id, name').eq('is_active', true)
  const [categorias, productos, areas, insumos, promociones, participaciones, proteinas, recetas] =
    await Promise.all([
      clienteBackend
        .from('categories')
        .select('*')
        .eq('company_id', empresa)
        .order('display_order')
        .order('id')
        .throwOnError(),
      clienteBackend
        .from('products')
        .select('*')
        .eq('company_id', empresa)
        .order('name')
        .order('id')
        .throwOnError(),
      (sucursal ? estaciones.eq('branch_id', sucursal) : estaciones).order('name').throwOnError(),
      leerInsumos(empresa),
      clienteBackend
        .from('promotions')
        .select('id, name, promotion_type, ranuras:promotion_items(quantity)')
        .eq('company_id', empresa)
        .eq('is_active', true)
        .order('created_at', { ascending: false })
        .throwOnError(),
      clienteBackend.from('product_promotions').select('*').eq('company_id', empresa).throwOnError(),
      clienteBackend
        .from('product_proteins')
        .select('product_id')
        .eq('company_id', empresa)
        .eq('is_active', true)
        .throwOnError(),
      clienteBackend
        .from('product_recipes')
        .select('product_id, ingredient_id, quantity')
        .eq('company_id', empresa)
        .throwOnError(),
    ])
  return {
    categorias: categorias.data,
    productos: productos.data,
    estaciones: areas.data,
    insumos,
    promociones: promociones.data,
    participaciones: participaciones.data,
    proteinas: proteinas.data,
    recetas: recetas.data,
  }
}
