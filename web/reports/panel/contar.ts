import type { PostgrestError } from '@supabase/supabase-js'

/** What a query that asks for a number without rows answers. */
export async function contar(
  consulta: PromiseLike<{ readonly count: number | null; readonly error: PostgrestError | null }>,
): Promise<number> {
  const { count, error } = await consulta
  if (error) throw error
  return count ?? 0
}

export const SIN_FILAS = { count: 'exact', head: true } as const
