import { clienteBackend } from '@/core/backend/clienteBackend.ts'

/** Whether a kitchen's tablet opens by a code here. False also where that cannot be asked now. */
export async function hayCodigosDeCocina(): Promise<boolean> {
  const { data } = await clienteBackend
    .from('company_integrations')
    .select('enabled')
    .eq('provider', 'kitchen')
    .eq('enabled', true)
  return (data ?? []).length > 0
}
