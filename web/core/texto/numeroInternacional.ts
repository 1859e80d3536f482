import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { primerNumero, telefonoDiezDigitos } from '@/core/texto/telefono.ts'
import { prefijoDePais } from '../../../supabase/functions/_comun/paises.ts'

const LARGO_MINIMO = 11
const LARGO_MAXIMO = 15

/** A number by which all the world reaches it, as links to chats want it; null where its country is not certain. */
export function numeroInternacional(telefono: string, pais: string): string | null {
  const escrito = telefonoDiezDigitos(primerNumero(telefono), pais)
  const digitos = escrito.replace(/^\+/, '')
  const nacional = escrito.length === largoTelefono(pais) && digitos === escrito
  const numero = nacional ? prefijoDePais(pais) + digitos : digitos
  // No country's code begins with a zero: "01 55 …" is how one used to dial within Mexico.
  if (numero.length < LARGO_MINIMO || numero.length > LARGO_MAXIMO || digitos.startsWith('0')) return null
  return numero
}
