import { type ErrorDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'

/** Freezes a month's figures, or lets them follow the books again. Gives the error, if there is one. */
export async function cerrarMes(
  sucursal: string,
  mes: string,
  cerrar: boolean,
): Promise<ErrorDeLlamada | null> {
  const pedir = () => rpcSeguro('cerrar_mes_sucursal', { p_branch: sucursal, p_mes: mes, p_cerrar: cerrar })
  const { error } = await pedir()
  // Asked twice it does no more than once. The answer may have got lost, and nobody should read that the month stayed open.
  return esErrorTransitorio(error) ? (await pedir()).error : error
}
