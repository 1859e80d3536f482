/*
 * Reads the menu that a restaurant already has, in two depths: a light summary for the page, and
 * the dishes themselves for comparison when new ones are sent.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { PlatilloDelMenu } from '@/menu/importar/conLosDelMenu.ts'

/** What the restaurant's menu holds already: its categories, in their order, and how many dishes. */
export async function leerMenuActual(empresa: string) {
  // Neither query needs the other, so they run side by side; the second asks for the exact count
  // with no rows, and a failure of either rejects the whole.
  const [categorias, platillos] = await Promise.all([
    clienteBackend
      .from('categories')
      .select('id, name')
      .eq('company_id', empresa)
      .order('display_order')
      .order('id')
      .abortSignal(limiteDeEspera())
      .throwOnError(),
    clienteBackend
      .from('products')
      .select('id', { count: 'exact', head: true })
      .eq('company_id', empresa)
      .abortSignal(limiteDeEspera())
      .throwOnError(),
  ])
  return { categorias: categorias.data.map(({ name }) => name), platillos: platillos.count ?? 0 }
}

/**
 * The order by id keeps the sequence of rows the same each time traerTodo builds the query.
 */
export const leerPlatillosDelMenu = (empresa: string): Promise<PlatilloDelMenu[]> =>
  traerTodo(() =>
    clienteBackend
      .from('products')
      .select('id, name, description, image_url, available, category:categories(name)')
      .eq('company_id', empresa)
      .order('id'),
  )
