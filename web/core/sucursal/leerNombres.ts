import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodoPorIds } from '@/core/backend/traerTodo.ts'

/** What the restaurant's people are called, by their ids. Those who left the team may be missing. */
export async function leerNombres(ids: readonly string[]): Promise<ReadonlyMap<string, string>> {
  const perfiles = await traerTodoPorIds([...new Set(ids)], (tramo) =>
    clienteBackend.from('profiles').select('user_id, full_name').in('user_id', tramo).order('user_id'),
  )
  return new Map(perfiles.flatMap(({ user_id, full_name }) => (full_name ? [[user_id, full_name]] : [])))
}

/** What was written about an act, followed by whose hand it was. */
export const conFirma = (escrito: string | null, autor: string | null | undefined): string | null =>
  [escrito, autor].filter(Boolean).join(' · ') || null
