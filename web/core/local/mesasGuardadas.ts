/*
 * Reads a branch's tables through leerConRespaldo, which keeps each answer under the branch's key
 * and serves it when a later read brings none. An empty list is an answer too: it replaces the
 * copy and counts as fresh.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { leerConRespaldo, leerCopia } from '@/core/local/copias.ts'

type Mesa = Fila<'restaurant_tables'>

export function leerMesasGuardadas(branchId: string): Promise<Mesa[] | undefined> {
  return leerCopia<Mesa[]>(claveMesas(branchId))
}

/** The branch's tables by number, fresh when the backend gives them and else as stored; null when never seen. */
export async function cargarMesas(
  branchId: string,
  { enLinea }: { enLinea: boolean },
): Promise<{ mesas: Mesa[] | null; desdeCache: boolean }> {
  const { datos, desdeCache } = await leerConRespaldo<Mesa[]>({
    clave: claveMesas(branchId),
    enLinea,
    consultar: (limite) =>
      clienteBackend
        .from('restaurant_tables')
        .select('*')
        .eq('branch_id', branchId)
        .order('table_number')
        .abortSignal(limite),
  })
  return { mesas: datos, desdeCache }
}

/**
 * Shared by both readers; borrarCopiasLocales finds these copies by the prefix, so the two must
 * change together.
 */
function claveMesas(branchId: string): string {
  return `mesas:${branchId}`
}
