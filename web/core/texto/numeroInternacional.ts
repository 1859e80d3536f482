import { soloDigitos } from '@/core/texto/telefono.ts'
import { PREFIJOS_TELEFONICOS } from '../../../supabase/functions/_comun/prefijosTelefonicos.ts'

const LARGO_NACIONAL = 10
const LARGO_MAXIMO = 15

/** A number by which all the world reaches it, as links to chats want it; null where its country is not certain. */
export function numeroInternacional(telefono: string, pais: string): string | null {
  const internacional = /^\s*(\+|00)/.test(telefono)
  const digitos = soloDigitos(telefono).replace(/^00/, '')
  const nacional = digitos.length === LARGO_NACIONAL && !internacional
  const numero = nacional ? (PREFIJOS_TELEFONICOS[pais] ?? '') + digitos : digitos
  // No country's code begins with a zero: "01 55 …" is how one used to dial within Mexico.
  if (numero.length <= LARGO_NACIONAL || numero.length > LARGO_MAXIMO || digitos.startsWith('0')) return null
  return numero
}
