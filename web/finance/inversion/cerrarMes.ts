import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** Freezes a month's figures, or lets them follow the books again. Gives the error, if there is one. */
export async function cerrarMes(sucursal: string, mes: string, cerrar: boolean): Promise<Error | null> {
  const pedir = () =>
    clienteBackend
      .rpc('cerrar_mes_sucursal', { p_branch: sucursal, p_mes: mes, p_cerrar: cerrar })
      .abortSignal(limiteDeEspera())
  const { error, status } = await pedir()
  // Asked twice it does no more than once. The answer may have got lost, and nobody should read that the month stayed open.
  return esErrorTransitorio(error, status) ? (await pedir()).error : error
}
