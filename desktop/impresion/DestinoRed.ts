/** Where receipt printers listen for raw bytes. */
export const PUERTO_RAW = 9100
const PUERTO_MIN = 9100
const PUERTO_MAX = 9109

export interface DestinoRed {
  /** An IPv4 address or a host name, as the destination says it. */
  readonly host: string
  readonly port: number
}

const PREFIJO = 'red:'

/** Whether the destination is a network printer; any other text is the name of an installed one. */
export const esDestinoRed = (destino: string): boolean => destino.trim().startsWith(PREFIJO)

/** Reads "red:<host>[:<port>]"; null for an installed printer. */
export function leerRed(destino: string): DestinoRed | null {
  if (!destino.startsWith(PREFIJO)) return null
  const resto = destino.slice(PREFIJO.length)
  const dosPuntos = resto.lastIndexOf(':')
  const host = dosPuntos > 0 ? resto.slice(0, dosPuntos) : resto
  const port = dosPuntos > 0 ? leerPuerto(resto.slice(dosPuntos + 1)) : PUERTO_RAW

  if (!hostValido(host) || port === null) throw new Error('La impresora de red no tiene una IP válida.')
  if (IPV4.test(host) && !ipPrivada(host)) {
    throw new Error(
      `La impresora de red debe tener una IP de tu red local (192.168.x.x, 10.x.x.x o 172.16-31.x.x), no ${host}.`,
    )
  }
  if (!puertoPermitido(port)) {
    throw new Error(
      `El puerto de la impresora de red debe ser de 9100 a 9109 (casi siempre 9100), no ${port}.`,
    )
  }
  return { host, port }
}

function leerPuerto(texto: string): number | null {
  const port = /^\d+$/.test(texto) ? Number(texto) : 0
  return port >= 1 && port <= 65_535 ? port : null
}

/** What the page may reach through this process: printers in the restaurant's network and nothing else. */
export function destinoRedValido(host: string, port: number): boolean {
  return puertoPermitido(port) && hostValido(host) && (!IPV4.test(host) || ipPrivada(host))
}

export function puertoPermitido(port: number): boolean {
  return Number.isInteger(port) && port >= PUERTO_MIN && port <= PUERTO_MAX
}

const IPV4 = /^\d{1,3}(\.\d{1,3}){3}$/
const NOMBRE_EQUIPO = /^[a-z\d][a-z\d-]{0,62}(\.[a-z\d][a-z\d-]{0,62})*$/i

export function hostValido(host: unknown): host is string {
  if (typeof host !== 'string' || host.length > 253) return false
  if (IPV4.test(host)) return host.split('.').every((grupo) => Number(grupo) <= 255)
  return !/^[\d.]*$/.test(host) && NOMBRE_EQUIPO.test(host)
}

export function ipPrivada(ip: string): boolean {
  if (!IPV4.test(ip)) return false
  const grupos = ip.split('.')
  // Some programs read "010" as octal, so that such an address may lead elsewhere.
  if (grupos.some((grupo) => Number(grupo) > 255 || grupo !== String(Number(grupo)))) return false
  const [primero, segundo = 0] = grupos.map(Number)
  return (
    primero === 10 ||
    (primero === 172 && segundo >= 16 && segundo <= 31) ||
    (primero === 192 && segundo === 168)
  )
}
