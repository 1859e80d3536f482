import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { ContactoEmpresa } from '@/core/empresa/Empresa.ts'
import type { EstadoOnboarding } from '@/platform/onboarding/EstadoOnboarding.ts'

const CLAVES = ['phone', 'whatsapp', 'email', 'city', 'address', 'instagram', 'facebook'] as const
/** What the first step asks about the business; null takes away what was there. */
type ContactoDeNegocio = Readonly<Record<(typeof CLAVES)[number], string | null>>

/** How a backend that does not have the function yet refuses it. */
const SIN_FUNCION = /function|not find|PGRST202|42883/i

/** Stores the restaurant's name and contact data, and answers with all that is known of its contact now. */
export async function guardarNegocio(
  { company_id, contact }: EstadoOnboarding,
  nombre: string,
  nuevos: ContactoDeNegocio,
  /** Left out, it stays as it is. */
  zona?: string,
): Promise<ContactoEmpresa> {
  const juntos = fundirContacto(contact, nuevos)
  const { error } = await rpcSeguro('update_company_profile', {
    p_name: nombre,
    p_contact: nuevos,
    ...(zona && { p_timezone: zona }),
  })
  if (error && !SIN_FUNCION.test(`${error.code} ${error.message}`)) throw error
  if (error) {
    await clienteBackend
      .from('companies')
      .update({ name: nombre, contact: { ...juntos } })
      .eq('id', company_id)
      .abortSignal(limiteDeEspera())
      .throwOnError()
  }
  return juntos
}

/** The contact data with the new ones laid over them, and without what is empty. */
function fundirContacto(antes: ContactoEmpresa, nuevos: ContactoDeNegocio): ContactoEmpresa {
  return Object.fromEntries(Object.entries({ ...antes, ...nuevos }).filter(([, valor]) => valor))
}
