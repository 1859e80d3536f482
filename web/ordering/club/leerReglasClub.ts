import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** The club's rules of a restaurant, or null where it has not changed any. */
export async function leerReglasClub(empresa: string | null): Promise<Fila<'club_config'> | null> {
  const { data } = await clienteBackend
    .from('club_config')
    .select()
    .eq('company_id', empresa ?? '')
    .abortSignal(limiteDeEspera())
    .maybeSingle()
    .throwOnError()
  return data
}
