import { useQuery } from '@tanstack/react-query'
import { useSearchParams } from 'react-router'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { esUuid } from '@/core/texto/esUuid.ts'

/**
 * The branch that the address names, by id or by its short name; else the one in which the person works. `fallo`: the
 * branch could not be read, and is being tried again.
 */
export function useSucursalCocina(): { readonly branchId: string | null; readonly fallo: boolean } {
  const { currentBranchId } = useBranch()
  const nombrada = useSearchParams()[0].get('branch')
  const { data, failureCount } = useQuery({
    queryKey: ['cocina-sucursal', nombrada],
    queryFn: () => buscarSucursal(nombrada ?? ''),
    enabled: Boolean(nombrada),
    staleTime: Number.POSITIVE_INFINITY,
    // Tried until the named branch is known: another branch's rounds must not stand in for its own.
    retry: true,
    retryDelay: 3_000,
  })
  if (!nombrada || data !== undefined) return { branchId: data ?? currentBranchId, fallo: false }
  return { branchId: failureCount > 0 ? recordado(claveDeNombrada(nombrada)) : null, fallo: failureCount > 0 }
}

const claveDeNombrada = (nombrada: string): string => claveAlmacenamiento(`cocina-sucursal:${nombrada}`, true)

async function buscarSucursal(nombrada: string): Promise<string | null> {
  const columna = esUuid(nombrada) ? 'id' : 'slug'
  const { data } = await clienteBackend
    .from('branches')
    .select('id')
    .eq(columna, nombrada)
    .limit(1)
    .abortSignal(limiteDeEspera())
    .throwOnError()
  const id = data[0]?.id ?? null
  recordar(claveDeNombrada(nombrada), id)
  return id
}
