import { clienteBackend } from '@/core/backend/clienteBackend.ts'

interface Contacto {
  readonly user_id: string
  readonly email: string | null
  readonly phone: string | null
}

/** Where people of the team can be reached, by their accounts: one's own, and for whoever runs a branch everybody's. */
export async function leerContactos(): Promise<ReadonlyMap<string, Contacto>> {
  const { data } = await clienteBackend.rpc('contactos_del_equipo').throwOnError()
  return new Map((data as Contacto[]).map((uno) => [uno.user_id, uno]))
}
