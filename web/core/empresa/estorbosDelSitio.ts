import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** Why guests cannot order although the branch's settings say so: only the backend knows. */
export type EstorboDelSitio = 'suspendida' | 'sin_caja' | 'sin_zona'

/** For the restaurant's own people; none where guests can order. */
export async function leerEstorbosDelSitio(sucursal: string): Promise<readonly EstorboDelSitio[]> {
  const { data } = await clienteBackend
    .rpc('estorbos_del_sitio', { p_branch: sucursal })
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return (data ?? []) as EstorboDelSitio[]
}
