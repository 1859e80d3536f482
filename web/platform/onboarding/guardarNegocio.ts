import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import type { Empresa } from '@/core/empresa/Empresa.ts'
import type { EstadoOnboarding } from '@/platform/onboarding/EstadoOnboarding.ts'

/** What was changed in the first step; an empty text takes away what was there. */
interface CambiosDelNegocio {
  readonly nombre?: string | undefined
  readonly zona?: string | undefined
  readonly contacto: Partial<Readonly<Record<ClaveDeContacto, string>>>
}

type ClaveDeContacto = 'phone' | 'whatsapp' | 'email' | 'city' | 'address' | 'instagram' | 'facebook'

/** How a backend that does not have the function yet refuses it. */
const SIN_FUNCION = /function|not find|PGRST202|42883/i

/** Stores what was changed of the restaurant's name and contact data, and answers with all that is known of them now. */
export async function guardarNegocio(
  { company_id, contact, nombre: anterior }: EstadoOnboarding,
  { nombre, zona, contacto }: CambiosDelNegocio,
): Promise<Pick<EstadoOnboarding, 'nombre' | 'contact'>> {
  const nuevos = Object.fromEntries(
    Object.entries(contacto).map(([clave, valor]) => [clave, valor.trim() || null]),
  )
  const { data, error } = await rpcSeguro('update_company_profile', {
    p_contact: nuevos,
    ...(nombre !== undefined && { p_name: nombre.trim() }),
    ...(zona && { p_timezone: zona }),
  })
  if (!error) {
    const guardada = data as Partial<Empresa>
    return { nombre: guardada.name ?? anterior, contact: guardada.contact ?? contact }
  }
  if (!SIN_FUNCION.test(`${error.code} ${error.message}`)) throw error
  const juntos = {
    nombre: nombre?.trim() ?? anterior,
    contact: Object.fromEntries(Object.entries({ ...contact, ...nuevos }).filter(([, valor]) => valor)),
  }
  await clienteBackend
    .from('companies')
    .update({ name: juntos.nombre, contact: juntos.contact as Record<string, string> })
    .eq('id', company_id)
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return juntos
}
