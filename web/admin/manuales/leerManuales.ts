/*
 * Reads the categories and the articles of the manuals for the admin pages. Both go by
 * `display_order` and then by `id`, because rows that share a place would otherwise come in no
 * fixed order.
 */
import type { Articulo } from '@/admin/manuales/Articulo.ts'
import type { Categoria } from '@/admin/manuales/Categoria.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'

export function leerCategorias(): Promise<Categoria[]> {
  return traerTodo(() =>
    clienteBackend
      .from('kb_categories')
      .select('id, name, description, display_order')
      .order('display_order')
      .order('id'),
  )
}

export function leerArticulos(): Promise<Articulo[]> {
  return traerTodo(() =>
    clienteBackend
      .from('kb_articles')
      .select('id, category_id, title, content, is_published, display_order, updated_at')
      .order('display_order')
      .order('id'),
  )
}
