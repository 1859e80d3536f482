/*
 * Keeps four columns of a category's row, leaving out the rest.
 */
import type { Database } from '@/core/backend/esquema.ts'

export type Categoria = Pick<
  Database['public']['Tables']['kb_categories']['Row'],
  'id' | 'name' | 'description' | 'display_order'
>
