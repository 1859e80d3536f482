import { useQuery } from '@tanstack/react-query'
import { useSearchParams } from 'react-router'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { claveAlmacenamiento } from '@/core/empresa/claveAlmacenamiento.ts'
import { recordado, recordar } from '@/core/local/memoriaDeEquipo.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { esUuid } from '@/core/texto/esUuid.ts'

interface SucursalCocina {
  readonly branchId: string | null
  readonly nombre: string | null
  /** `sinRed`: the branch could not be read, and is being tried again. `terminada`: the address names none any more. */
  readonly liga: 'sirve' | 'sinRed' | 'terminada'
}

/** The branch that the address names, by id or by its short name; else the one in which the person works. */
export function useSucursalCocina(): SucursalCocina {
  const { branches, currentBranchId } = useBranch()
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
  const conId = (branchId: string | null, liga: SucursalCocina['liga']) => ({
    branchId,
    nombre: data?.name ?? branches.find(({ id }) => id === branchId)?.name ?? null,
    liga,
  })
  if (!nombrada) return conId(currentBranchId, 'sirve')
  if (data) return conId(data.id, 'sirve')
  if (data === null) return conId(null, 'terminada')
  // A dead line takes its time to fail, and the cooks have none.
  return conId(recordado(claveDeNombrada(nombrada)), failureCount > 0 ? 'sinRed' : 'sirve')
}

const claveDeNombrada = (nombrada: string): string => claveAlmacenamiento(`cocina-sucursal:${nombrada}`, true)

async function buscarSucursal(nombrada: string) {
  // Older links name the branch by what its owner can change. This screen knows whose kitchen it hangs in.
  const conocida = recordado(claveDeNombrada(nombrada))
  const misma = conocida ? await leerSucursal('id', conocida) : null
  const sucursal = misma?.is_active ? misma : await leerSucursal(esUuid(nombrada) ? 'id' : 'slug', nombrada)
  if (sucursal) recordar(claveDeNombrada(nombrada), sucursal.id)
  return sucursal
}

async function leerSucursal(columna: 'id' | 'slug', valor: string) {
  const { data } = await clienteBackend
    .from('branches')
    .select('id, name, is_active')
    .eq(columna, valor)
    .limit(1)
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data[0] ?? null
}
