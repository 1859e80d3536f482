/*
 * Tells which tills print for a branch and whether one still gives signs of life, judged by the
 * age of its `visto_en`.
 */
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'

const SIN_SENALES_MS = 180_000

/** A till that prints, or has printed, the branch's kitchen tickets. */
export interface EstacionComandera {
  readonly device_id: string
  readonly nombre: string | null
  readonly impresora: string | null
  readonly estado: string | null
  readonly visto_en: string
}

/**
 * Measured against the server's hour by default. Exactly three minutes already counts as off, and
 * so does a date that cannot be read, because NaN is never less than the limit.
 */
export function estacionEnLinea(
  { visto_en }: Pick<EstacionComandera, 'visto_en'>,
  ahora = ahoraServidor(),
): boolean {
  return ahora - Date.parse(visto_en) < SIN_SENALES_MS
}

/** Last seen first. */
export async function listarEstacionesComandera(branchId: string): Promise<EstacionComandera[]> {
  // A failure is thrown, so an empty list really means that no till has reported.
  const { data } = await clienteBackend
    .from('comandera_estaciones')
    .select('device_id, nombre, impresora, estado, visto_en')
    .eq('branch_id', branchId)
    .order('visto_en', { ascending: false })
    .limit(10)
    .throwOnError()
  return data
}
