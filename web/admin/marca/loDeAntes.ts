import type { ContactoEmpresa } from '@/core/empresa/Empresa.ts'
import type { Sucursal } from '@/core/empresa/Sucursal.ts'
import { esTelefono, soloDigitos, telefonoDiezDigitos } from '@/core/texto/telefono.ts'

type Dato = string | null | undefined

/** A name, an address or a number as it was, and as it is now: empty when nothing took its place. */
export type Cambio = readonly [antes: Dato, ahora: Dato]

/** A number in the digits that it has here, however it was written; null for a name or an address. */
function numeroDe(dato: string): string | null {
  const numero = telefonoDiezDigitos(dato)
  return !/\p{L}/u.test(dato) && esTelefono(numero) ? soloDigitos(numero) : null
}

const enCorto = (dato: Dato): string => {
  const texto = dato?.trim().toLowerCase() ?? ''
  return numeroDe(texto) ?? texto
}

/** Whether both are the same number, name or address; nothing is the same as nothing. */
export const esElMismo = (uno: Dato, otro: Dato): boolean =>
  enCorto(uno) !== '' && enCorto(uno) === enCorto(otro)

/** Each word between blanks: a restaurant called "Sol" is not meant by "Solo". */
const enPalabras = (texto: string): string =>
  ` ${texto
    .toLowerCase()
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim()} `

/** Whether a text goes on saying what has changed. */
export function diceLoDeAntes(texto: string, [antes, ahora]: Cambio): boolean {
  const dice = (dato: Dato, otro: Dato) => {
    const corto = enCorto(dato)
    if (corto === '') return false
    if (numeroDe(corto)) return soloDigitos(texto).includes(corto)
    // "Pozolería El Rey" says "El Rey", too, and means the longer one.
    const [dicho, buscado, largo] = [texto, corto, enCorto(otro)].map(enPalabras) as [string, string, string]
    const loContiene = largo.length > buscado.length && largo.includes(buscado)
    return (loContiene ? dicho.replaceAll(largo, ' ') : dicho).includes(buscado)
  }
  return !esElMismo(antes, ahora) && dice(antes, ahora) && !dice(ahora, antes)
}

const NUMEROS = ['phone', 'whatsapp'] as const

/**
 * A branch that goes on giving a number which the restaurant has given up. Where it stood in the same field, the branch has got
 * the new one by now.
 */
export function quienDaElNumeroDejado<Una extends Pick<Sucursal, 'phone' | 'whatsapp'>>(
  sucursales: readonly Una[],
  antes: ContactoEmpresa,
  ahora: ContactoEmpresa,
): { readonly sucursal: Una; readonly numero: string } | undefined {
  const dejados = NUMEROS.flatMap((clave) => antes[clave] ?? []).filter(
    (numero) => !NUMEROS.some((clave) => esElMismo(ahora[clave], numero)),
  )
  for (const sucursal of sucursales) {
    const suyos = NUMEROS.filter((clave) => !ahora[clave] || !esElMismo(sucursal[clave], antes[clave]))
    const numero = dejados.find((uno) => suyos.some((clave) => esElMismo(sucursal[clave], uno)))
    if (numero) return { sucursal, numero }
  }
  return undefined
}
