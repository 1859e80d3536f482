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

/** Whether a text goes on saying what has changed. */
export function diceLoDeAntes(texto: string, [antes, ahora]: Cambio): boolean {
  const dice = (dato: Dato) => {
    const corto = enCorto(dato)
    return corto !== '' && (numeroDe(corto) ? soloDigitos(texto) : texto.toLowerCase()).includes(corto)
  }
  return !esElMismo(antes, ahora) && dice(antes) && !dice(ahora)
}
