/** Where receipt printers listen for raw bytes. */
export const PUERTO_RAW = 9100
const ULTIMO_PUERTO = 9109

interface DestinoRed {
  readonly host: string
  readonly port: number
}

/** "red:<host>[:<port>]" is a printer in the restaurant's network; any other text is the name of an installed one. */
export const PREFIJO_RED = 'red:'

export function leerDestinoRed(destino: string | null | undefined): DestinoRed | null {
  if (!destino?.startsWith(PREFIJO_RED)) return null
  const resto = destino.slice(PREFIJO_RED.length)
  const dosPuntos = resto.lastIndexOf(':')
  const [host, port] =
    dosPuntos > 0 ? [resto.slice(0, dosPuntos), Number(resto.slice(dosPuntos + 1))] : [resto, PUERTO_RAW]
  return hostRedValido(host) && puertoRedValido(port) ? { host, port } : null
}

export function puertoRedValido(puerto: number): boolean {
  return Number.isInteger(puerto) && puerto >= PUERTO_RAW && puerto <= ULTIMO_PUERTO
}

const GRUPO = '(0|[1-9]\\d{0,2})'
const IPV4 = new RegExp(`^${GRUPO}\\.${GRUPO}\\.${GRUPO}\\.${GRUPO}$`)
const NOMBRE = /^[a-z0-9][a-z0-9-]{0,62}(\.[a-z0-9][a-z0-9-]{0,62})*$/i

/** A private address or a host name: a till must not be talked into sending its tickets out of the house. */
export function hostRedValido(host: string): boolean {
  const limpio = host.trim()
  if (limpio.length > 253) return false
  if (!/^[\d.]+$/.test(limpio)) return NOMBRE.test(limpio)
  const grupos = IPV4.exec(limpio)?.slice(1).map(Number)
  if (!grupos || grupos.some((grupo) => grupo > 255)) return false
  const [primero, segundo = 0] = grupos
  return (
    primero === 10 ||
    (primero === 172 && segundo >= 16 && segundo <= 31) ||
    (primero === 192 && segundo === 168)
  )
}
