import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** The restaurant's first branch, which the first steps set up; null when it has none. */
export async function leerPrimeraSucursal(empresa: string) {
  const { data } = await clienteBackend
    .from('branches')
    .select('id, name, address, phone, whatsapp, lat, lng, delivery_zone')
    .eq('company_id', empresa)
    .order('display_order')
    .order('created_at')
    .order('id')
    .limit(1)
    .abortSignal(limiteDeEspera())
    .maybeSingle()
    .throwOnError()
  return data
}
