/*
 * Reads all dishes and categories and joins them here, giving each dish the name of its category
 * instead of the id.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'

export interface PlatilloDeCarta {
  readonly id: string
  readonly name: string
  /** Empty for a dish without one. */
  readonly categoria: string
}

export interface Carta {
  readonly platillos: readonly PlatilloDeCarta[]
  /**
   * Distinct names, including categories that have no dish.
   */
  readonly categorias: readonly string[]
}

/** The dishes to choose from, by name. */
export async function leerCarta(): Promise<Carta> {
  // Both queries run at once, and a failure of either rejects the whole. Ordering by id as well
  // settles the order of equal names.
  const [platillos, categorias] = await Promise.all([
    traerTodo(() =>
      clienteBackend.from('products').select('id, name, category_id').order('name').order('id'),
    ),
    traerTodo(() => clienteBackend.from('categories').select('id, name').order('name').order('id')),
  ])
  const nombres = new Map(categorias.map(({ id, name }) => [id, name]))
  return {
    platillos: platillos.map(({ id, name, category_id }) => ({
      id,
      name,
      categoria: nombres.get(category_id ?? '') ?? '',
    })),
    categorias: [...new Set(categorias.map(({ name }) => name))],
  }
}
