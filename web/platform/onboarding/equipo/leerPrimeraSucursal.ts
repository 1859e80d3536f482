import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** The branch in which the first people work; null while there is none. */
export async function leerPrimeraSucursal(empresa: string): Promise<string | null> {
  const { data } = await clienteBackend
    .from('branches')
    .select('id')
    .eq('company_id', empresa)
    .order('display_order')
    .order('created_at')
    .order('id')
    .limit(1)
    .abortSignal(limiteDeEspera(true))
    .maybeSingle()
    .throwOnError()
  return data?.id ?? null
}
