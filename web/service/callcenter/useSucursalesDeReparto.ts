import { skipToken, useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { SucursalDeReparto } from '@/service/callcenter/destinoDeLlamada.ts'

/** The restaurant's branches with their zones; agents take orders for all of them. */
export function useSucursalesDeReparto() {
  return useQuery({ queryKey: ['sucursales-de-reparto'], queryFn: leerSucursales })
}

async function leerSucursales(): Promise<readonly SucursalDeReparto[]> {
  const { data } = await clienteBackend
    .from('branches')
    .select('id, name, delivery_zone, lat, lng')
    .eq('is_active', true)
    .order('display_order')
    .order('name')
    .throwOnError()
  return data
}

/** What the branch charges for bringing an order; 0 until it is known. */
export function useEnvioDeSucursal(sucursal: string | null): number {
  const { data } = useQuery({
    queryKey: ['envio-de-sucursal', sucursal],
    queryFn: sucursal ? () => leerEnvio(sucursal) : skipToken,
  })
  return data ?? 0
}

async function leerEnvio(sucursal: string): Promise<number> {
  const { data } = await clienteBackend
    .from('business_settings')
    .select('delivery_fee')
    .eq('branch_id', sucursal)
    .maybeSingle()
    .throwOnError()
  return Number(data?.delivery_fee ?? 0)
}
