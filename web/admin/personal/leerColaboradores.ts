/*
 * Reads profiles, roles, branches, account states and contacts side by side and joins them by user
 * id into one list. Profiles lead: a role or branch whose user has no profile is dropped, while a
 * profile lacking the rest stays with null, an empty list or an undefined `acceso`.
 */
import type { Colaborador } from '@/admin/personal/Colaborador.ts'
import { esUsuarioSistema } from '@/admin/personal/esUsuarioSistema.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { agrupar } from '@/core/colecciones/agrupar.ts'
import { leerContactos } from '@/core/sesion/leerContactos.ts'

interface EstadoDeCuenta {
  readonly user_id: string
  readonly ultimo_acceso: string | null
  readonly desactivado: boolean
}

/**
 * The team, the newest first. It fails as a whole: with branches that could not be read, saving somebody would take
 * him out of them.
 */
export async function leerColaboradores(): Promise<Colaborador[]> {
  // The further sort by `id` settles profiles with the same `created_at`, so their order doesn't
  // vary between reads.
  const [perfiles, roles, lazos, estados, contactos] = await Promise.all([
    traerTodo(() =>
      clienteBackend
        .from('profiles')
        .select('user_id, full_name')
        .order('created_at', { ascending: false })
        .order('id'),
    ),
    traerTodo(() => clienteBackend.from('user_roles').select('user_id, role').order('user_id')),
    traerTodo(() =>
      clienteBackend.from('user_branches').select('user_id, branch_id').order('user_id').order('branch_id'),
    ),
    clienteBackend.rpc('usuarios_estado').throwOnError(),
    leerContactos(),
  ])
  // Keeps one role a person; with several rows for the same user the last one read wins.
  const rolDe = new Map(roles.map(({ user_id, role }) => [user_id, role]))
  const cuentas = estados.data as EstadoDeCuenta[]
  const accesoDe = new Map(
    cuentas.map((uno) => [uno.user_id, { ultimo: uno.ultimo_acceso, desactivado: uno.desactivado }]),
  )
  const sucursalesDe = agrupar(lazos, ({ user_id }) => user_id)
  // The system account is filtered out after the join, because recognising it takes the address
  // from the contacts.
  return perfiles
    .map(({ user_id: id, full_name }) => ({
      id,
      full_name,
      email: contactos.get(id)?.email ?? null,
      phone: contactos.get(id)?.phone ?? null,
      role: rolDe.get(id) ?? null,
      sucursales: sucursalesDe.get(id)?.map(({ branch_id }) => branch_id) ?? [],
      acceso: accesoDe.get(id),
    }))
    .filter((uno) => !esUsuarioSistema(uno))
}
