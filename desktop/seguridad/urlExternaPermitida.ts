const ESQUEMAS_EXTERNOS = new Set(['https:', 'mailto:', 'tel:'])
const MAX_URL = 8192

/** The system opens programs and shared folders as readily as pages, so a path must not pass for an address. */
const RUTA_DE_RED = /^[\\/]{2}/
const RUTA_DE_WINDOWS = /^[a-z]:[\\/]/i

const NOMBRE_O_IPV4 = /^[a-z\d.-]+$/i
const IPV6 = /^\[[a-f\d:.]+\]$/i

/** Whether the system may open the address outside the app: in its browser, mail or phone program. */
export function urlExternaPermitida(url: unknown): boolean {
  if (typeof url !== 'string' || url.length > MAX_URL) return false
  if (RUTA_DE_RED.test(url) || RUTA_DE_WINDOWS.test(url)) return false
  const leida = URL.parse(url)
  if (!leida || !ESQUEMAS_EXTERNOS.has(leida.protocol)) return false
  if (leida.protocol !== 'https:') return true
  const { username, password, hostname } = leida
  return username === '' && password === '' && (NOMBRE_O_IPV4.test(hostname) || IPV6.test(hostname))
}
