import { useQuery } from '@tanstack/react-query'
import { leerRepartidores } from '@/pos/reparto/leerRepartidores.ts'

/** The branch's drivers, as all who choose among them share them. */
export function useRepartidores(branchId: string | null, activo = true) {
  return useQuery({
    queryKey: ['repartidores', branchId],
    queryFn: () => leerRepartidores(branchId ?? ''),
    enabled: activo && branchId !== null,
  })
}
