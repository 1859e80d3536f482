import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { guardarCopia, leerCopia } from '@/core/local/copias.ts'

interface DatosSucursal {
  delivery_fee: number
}

/** Brings the branch's delivery fee to the device, which needs it to price a delivery without network. Tells if it came. */
export async function guardarDatosSucursal(branchId: string): Promise<boolean> {
  const { data, error } = await clienteBackend
    .from('business_settings')
    .select('delivery_fee')
    .eq('branch_id', branchId)
    .maybeSingle()
  // The last known fee is better than none.
  if (error) return false
  await guardarCopia(`sucursal:${branchId}`, {
    delivery_fee: data?.delivery_fee ?? 0,
  } satisfies DatosSucursal)
  return true
}

export function leerDatosSucursal(branchId: string): Promise<DatosSucursal | undefined> {
  return leerCopia<DatosSucursal>(`sucursal:${branchId}`)
}
