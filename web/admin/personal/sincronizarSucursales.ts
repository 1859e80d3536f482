import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { type ErrorDeLlamada, rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

/** Brings somebody from the branches he works in to the chosen ones; `visto` is what he leaves behind, as it was shown. */
export async function sincronizarSucursales(
  user_id: string,
  actuales: readonly string[],
  elegidas: readonly string[],
  visto: string | null = null,
): Promise<ErrorDeLlamada | null> {
  const nuevas = elegidas.filter((id) => !actuales.includes(id))
  const quitadas = actuales.filter((id) => !elegidas.includes(id))
  // Added first: a failure in between leaves him a branch too many, not without any.
  if (nuevas.length > 0) {
    const { error } = await clienteBackend
      .from('user_branches')
      .upsert(
        nuevas.map((branch_id) => ({ user_id, branch_id })),
        { onConflict: 'user_id,branch_id', ignoreDuplicates: true },
      )
      .abortSignal(limiteDeEspera())
    if (error) return error
  }
  if (quitadas.length === 0) return null
  const { error } = await rpcSeguro('equipo_quitar_sucursales', {
    p_user: user_id,
    p_branches: quitadas,
    ...(visto !== null && { p_visto: visto }),
  })
  return error
}
