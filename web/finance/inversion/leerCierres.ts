/*
 * Reads a branch's closed and reopened months in one call; a failed call rejects instead of giving
 * empty lists.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { conForma } from '@/core/backend/conForma.ts'
import type { CambioDesdeCierre } from '@/finance/inversion/cambioDesdeCierre.ts'

export interface Cierre {
  /** The month's first day. */
  readonly mes: string
  readonly cerrado_at: string
  readonly utilidad_neta: number
  /**
   * Null where the books still agree with the close.
   */
  readonly cambio: CambioDesdeCierre | null
}

interface CierreReabierto extends Omit<Cierre, 'cambio'> {
  /**
   * Together with `mes` it forms the list key, which keeps two reopenings of the same month apart.
   */
  readonly reabierto_at: string
}

export interface Cierres {
  readonly cerrados: readonly Cierre[]
  /** With what months had been closed before somebody opened them again. */
  readonly reabiertos: readonly CierreReabierto[]
}

export async function leerCierres(sucursal: string): Promise<Cierres> {
  const { data } = await clienteBackend.rpc('cierres_de_sucursal', { p_branch: sucursal }).throwOnError()
  return conForma<Cierres>(data)
}
