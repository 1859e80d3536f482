import { datosDe, type FormaUsuario } from '@/admin/personal/FormaUsuario.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'

type Alta =
  | { readonly id: string; readonly sucursales: readonly string[] }
  | { readonly mensaje: string | null; readonly codigo: string | null }

/**
 * Makes somebody's account, once for all tries of a form, which `alta` names. When an earlier one made it and its answer
 * got lost, he gets what the form says now.
 */
export async function darDeAlta(forma: FormaUsuario, branch_id: string | null, alta: string): Promise<Alta> {
  const datos = { ...datosDe(forma), password: forma.password }
  const { datos: hecha, fallo } = await invocarFuncion<{ readonly user: { readonly id: string } }>(
    'create-user',
    { ...datos, branch_id, alta },
  )
  if (hecha) return { id: hecha.user.id, sucursales: branch_id ? [branch_id] : [] }
  const { data: user_id } = await rpcSeguro('equipo_de_alta', { p_alta: alta })
  if (!user_id) return fallo
  const cambio = await invocarFuncion('update-user', { user_id, ...datos })
  if (cambio.fallo) return cambio.fallo
  // The form may have named another branch then.
  const { data: suyas } = await clienteBackend
    .from('user_branches')
    .select('branch_id')
    .eq('user_id', user_id)
    .abortSignal(limiteDeEspera())
  return { id: user_id, sucursales: (suyas ?? []).map(({ branch_id: sucursal }) => sucursal) }
}
