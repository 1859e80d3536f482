import { empresaActual, paisEmpresa } from '@/core/empresa/empresaActual.ts'
import { largoTelefono } from '@/core/texto/largoTelefono.ts'
import { paisDe } from '../../../supabase/functions/_comun/paises.ts'

export function soloDigitos(valor: unknown): string {
  return String(valor ?? '').replace(/\D/g, '')
}

/** Whether a number says the country that it belongs to. */
const ES_INTERNACIONAL = /^\s*(\+|00)/

/** Where a 0 is dialled before a number. Anywhere else one that begins so is written as a guest dials it at home. */
const CON_CERO = /^(MX|CO|PE|CL|AR|EC)$/

/**
 * The number by which orders and customers are found, however it was written: the digits that it has in the country, or a
 * foreign one with its country's code, "+33612345678". Cut to the same digits, a guest from Paris would be taken for a customer
 * in Madrid: so what has more digits, and begins with nothing that is known here, stays as it is, and is no whole number. The
 * backend has `privado.telefono_nacional`.
 */
export function telefonoDiezDigitos(valor: unknown, pais?: string): string {
  const { code, lada, digitos: largo } = paisDe(pais ?? empresaActual()?.country)
  const escritos = soloDigitos(valor)
  const digitos = code === 'AR' ? sinQuince(escritos) : escritos
  if (ES_INTERNACIONAL.test(String(valor ?? ''))) {
    const sinCeros = escritos.replace(/^00/, '')
    const completo = code === 'AR' ? sinQuince(sinCeros) : sinCeros
    if (completo.startsWith(lada)) return completo.slice(lada.length).slice(-largo)
    return completo && `+${completo.slice(0, 15)}`
  }
  const antes = digitos.slice(0, -largo)
  const conocido = new RegExp(`^(${lada}[019]?${CON_CERO.test(code) ? '|0\\d{0,2}' : ''})?$`).test(antes)
  return conocido ? digitos.slice(-largo) : digitos
}

/**
 * In Argentina a 15 is dialled between a mobile phone's area and its number, and belongs to neither. Without an area before it
 * what is left is no whole number: taken for one, it would be somebody else's.
 */
const sinQuince = (digitos: string): string =>
  digitos
    .replace(/^(549?|0)?(?=\d{12}$)(11|[23]\d\d|[23]\d{3})15(\d+)$/, '$1$2$3')
    .replace(/^(549?|0)?15(?=\d{8}$)/, '$1')

/** Whether the number is whole, as `telefonoDiezDigitos` gives it. */
export function esTelefono(numero: string): boolean {
  return numero.startsWith('+') ? numero.length > 8 : numero.length === largoTelefono()
}

/** What helps whoever typed more digits than a number has here, behind the words that ask for a whole one. */
export const siEsDeFuera = (valor: unknown): string =>
  soloDigitos(valor).length > largoTelefono() ? ' Si es de otro país, empieza con + y su código.' : ''

/** What may stand in a field for a number: digits, and a "+" before them. */
export const soloTelefono = (texto: string): string =>
  `${texto.trimStart().startsWith('+') ? '+' : ''}${soloDigitos(texto).slice(0, 15)}`

/**
 * What a restaurant may write behind its number, which is not dialled with it: "ext. 3", or a second number. An area's code may
 * stand before such a sign, too: "011/4555-1234".
 */
const TRAS_EL_NUMERO = /((?:\d\D*){6}\d)\W*[a-z#/,;·|].*/i

export const primerNumero = (valor: unknown): string => String(valor ?? '').replace(TRAS_EL_NUMERO, '$1')

/** Where a press on a number leads. */
export const enlaceDeLlamada = (valor: unknown): string => `tel:${soloTelefono(primerNumero(valor))}`

const TRES_TRES_CUATRO = /(\d{3})(\d{3})(\d{4})$/

const GRUPOS: Readonly<Record<string, RegExp>> = {
  MX: /(\d{3})(\d{3})(\d{2})(\d{2})$/,
  CO: TRES_TRES_CUATRO,
  DO: TRES_TRES_CUATRO,
  US: TRES_TRES_CUATRO,
  // Buenos Aires is 11; other areas have three digits or four.
  AR: /^(11|\d{3})(\d{3,4})(\d{4})$/,
  CL: /^(\d)(\d{4})(\d{4})$/,
  EC: /^(\d{2})(\d{3})(\d{4})$/,
  PE: /^(\d{3})(\d{3})(\d{3})$/,
  ES: /^(\d{3})(\d{3})(\d{3})$/,
  GT: /^(\d{4})(\d{4})$/,
  CR: /^(\d{4})(\d{4})$/,
}

/** A number in the groups in which it is said aloud; one with more or less to it, and a foreign one, stays as it was typed. */
export function formatearTelefono(valor: string | number | null | undefined): string {
  if (TRAS_EL_NUMERO.test(String(valor ?? ''))) return String(valor)
  const conPais = ES_INTERNACIONAL.test(String(valor ?? ''))
  const numero = conPais ? telefonoDiezDigitos(valor) : soloDigitos(valor)
  const grupos = numero.startsWith('+') ? null : GRUPOS[paisEmpresa().code]?.exec(numero)
  return grupos ? grupos.slice(1).join(' ') : String(valor ?? '')
}

/** A number as somebody here would write it, to show what is asked for. */
export function telefonoDeMuestra(): string {
  const largo = largoTelefono()
  return largo === 10 ? '5512345678' : '912345678'.slice(0, largo)
}
