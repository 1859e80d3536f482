import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { guardarCopia, leerCopia } from '@/core/local/copias.ts'

type Mesa = Fila<'restaurant_tables'>

export function guardarMesas(branchId: string, mesas: Mesa[]): Promise<void> {
  return guardarCopia(`mesas:${branchId}`, mesas)
}

export function leerMesasGuardadas(branchId: string): Promise<Mesa[] | undefined> {
  return leerCopia<Mesa[]>(`mesas:${branchId}`)
}

/** The branch's tables by number, fresh when the backend gives them and else as stored; null when never seen. */
export async function cargarMesas(
  branchId: string,
  { enLinea }: { enLinea: boolean },
): Promise<{ mesas: Mesa[] | null; desdeCache: boolean }> {
  const copia = await leerMesasGuardadas(branchId)
  if (enLinea) {
    const { data } = await clienteBackend
      .from('restaurant_tables')
      .select('*')
      .eq('branch_id', branchId)
      .order('table_number')
      .abortSignal(limiteDeEspera(copia !== undefined))
    if (data) {
      void guardarMesas(branchId, data)
      return { mesas: data, desdeCache: false }
    }
  }
  return { mesas: copia ?? null, desdeCache: true }
}
