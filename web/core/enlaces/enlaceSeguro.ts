import { REDES_SOCIALES, type RedSocial } from '@/core/enlaces/redesSociales.ts'

interface OpcionesEnlace {
  /** Accept only a profile on this network, given as its link or as the user's name. */
  red?: RedSocial
  /** Also accept a path on this site. */
  relativas?: boolean
  /** Schemes, without their colon. */
  permitir?: readonly string[]
}

/** Turns what somebody typed, or what a notice carries, into a link that is safe to open, or into null. */
export function enlaceSeguro(
  valor: unknown,
  { red, relativas = false, permitir = ['https', 'http'] }: OpcionesEnlace = {},
): string | null {
  if (typeof valor !== 'string') return null
  const texto = valor.replace(/[\t\n\r]/g, '').trim()
  if (!texto || [...texto].some(esInvisible)) return null
  if (red) return enlaceDeRed(texto, red)
  if (relativas && texto.startsWith('/')) return esRutaDelSitio(texto) ? texto : null

  const url = leerUrl(texto)
  return url && permitir.includes(url.protocol.slice(0, -1)) ? url.href : null
}

function enlaceDeRed(texto: string, red: RedSocial): string | null {
  const { dominios, perfil } = REDES_SOCIALES[red]
  const usuario = /^@?([\w.-]{1,100})$/.exec(texto)?.[1]
  if (usuario) return perfil(usuario)

  const url = leerUrl(/^[a-z][a-z\d+.-]*:/i.test(texto) ? texto : `https://${texto}`)
  if (!url || !/^https?:$/.test(url.protocol) || url.username || url.password) return null
  const host = url.hostname.replace(/\.$/, '')
  if (!dominios.some((dominio) => host === dominio || host.endsWith(`.${dominio}`))) return null
  url.protocol = 'https:'
  return url.href
}

/** Browsers read a second slash, and any backslash, as the start of another site's name. */
function esRutaDelSitio(ruta: string): boolean {
  return !ruta.startsWith('//') && !ruta.includes('\\')
}

function leerUrl(texto: string): URL | null {
  return URL.canParse(texto) ? new URL(texto) : null
}

/** Control characters, direction marks and the like, with which a link can look like another one. */
function esInvisible(letra: string): boolean {
  const codigo = letra.codePointAt(0) ?? 0
  return (
    codigo < 32 ||
    (codigo >= 127 && codigo <= 159) ||
    (codigo >= 0x200b && codigo <= 0x200f) ||
    codigo === 0x2028 ||
    codigo === 0x2029 ||
    codigo === 0xfeff
  )
}
