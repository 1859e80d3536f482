import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** Freezes a month's figures, or lets them follow the books again. Gives the error, if there is one. */
export async function cerrarMes(sucursal: string, mes: string, cerrar: boolean): Promise<Error | null> {
  const { error } = await clienteBackend
    .rpc('cerrar_mes_sucursal', { p_branch: sucursal, p_mes: mes, p_cerrar: cerrar })
    .abortSignal(limiteDeEspera(false))
  return error
}
