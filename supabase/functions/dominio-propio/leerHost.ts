import { domainToUnicode } from 'node:url'
import { Rechazo } from '../_comun/servir.ts'

/** Names that lead into somebody's own network, or nowhere. */
const locales =
  /(^|\.)(localhost|local|localdomain|internal|intranet|private|lan|home|corp|arpa|onion|invalid|test|example)$/

/** Endings under which others register their domains, in countries that have them: `tacos.com.mx`. */
const segundoNivel = /^(com|net|org|edu|gob|gov|gub|co|ac|ind|nom|web|info|tur)$/

/** The domain that somebody typed, or pasted with its `https://`. An address or a name of a local network is refused. */
export function leerHost(escrito: unknown): string {
  const texto = String(escrito ?? '').trim()
  const direccion = /^https?:\/\//i.test(texto) ? texto : `http://${texto}`
  // Somebody's mail address would connect the mail's provider.
  const host =
    URL.canParse(direccion) && !texto.includes('@') ? new URL(direccion).hostname.replace(/\.$/, '') : ''
  const partes = host.split('.')
  const bienFormado =
    host.length <= 230 &&
    partes.length > (tieneSegundoNivel(partes) ? 2 : 1) &&
    partes.every((parte) => /^(?!-)[a-z\d-]{1,63}(?<!-)$/.test(parte)) &&
    /^([a-z]{2,}|xn--.+)$/.test(partes.at(-1) ?? '')
  if (!bienFormado || locales.test(host)) {
    throw new Rechazo('Escribe un dominio como los que se compran, por ejemplo turestaurante.com.')
  }
  return host
}

/** A host as people write it: records and requests have "cafeñandú.com" in other letters. `leerHost` takes it back. */
export const comoSeEscribe = (host: string): string => domainToUnicode(host) || host

/** The bare domain that a host lies in, as it is bought. */
export function raizDe(host: string): string {
  const partes = host.split('.')
  return partes.slice(tieneSegundoNivel(partes) ? -3 : -2).join('.')
}

const tieneSegundoNivel = (partes: readonly string[]): boolean =>
  partes.at(-1)?.length === 2 && segundoNivel.test(partes.at(-2) ?? '')
