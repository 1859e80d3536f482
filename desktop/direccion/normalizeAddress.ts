const ESQUEMA = /^[a-z][a-z\d+.-]*:\/\//
const NOMBRE = /^[a-z\d.-]+$/
const PUERTO = /:\d+$/

/** The origin that somebody means by what they type: a restaurant's name, its address, or its own domain. */
export function normalizeAddress(escrito: unknown, dominio: string): string | null {
  const texto = String(escrito ?? '')
    .trim()
    .toLowerCase()
  const hostYPuerto = texto.replace(ESQUEMA, '').split(/[/?#]/, 1)[0] ?? ''
  const host = hostYPuerto.split(':', 1)[0] ?? ''
  if (!NOMBRE.test(host)) return null
  if (!host.includes('.') && host !== 'localhost') return `https://${host}.${dominio}`

  const esquema = host === 'localhost' && texto.startsWith('http://') ? 'http' : 'https'
  const puerto = PUERTO.exec(hostYPuerto)?.[0] ?? ''
  // The origin is written as browsers write it, without a default port: pages are recognised by this very text.
  return URL.parse(`${esquema}://${host}${puerto}`)?.origin ?? null
}
