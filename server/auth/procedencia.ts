import { randomUUID } from 'node:crypto'
import type { Context } from 'hono'
import { getCookie, setCookie } from 'hono/cookie'
import { direccionDe } from './peticion.ts'

/** From where an account is used. */
export interface Procedencia {
  /** The network address; undefined for this machine itself. */
  readonly direccion: string | undefined
  /** The host of the page, where one asks. */
  readonly sitio: string | undefined
  /** The browser, known by a cookie that opens nothing: it only tells the owner's from those of strangers who guess. */
  readonly dispositivo: string | undefined
}

const GALLETA = 'dispositivo'
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/
const UN_ANO = 365 * 24 * 60 * 60

export function procedenciaDe(c: Context): Procedencia {
  return {
    direccion: direccionDe(c),
    sitio: anfitrionDe(c.req.header('origin')),
    // Anything else could name an address in use, and use up the tries of those who work there.
    dispositivo: getCookie(c, GALLETA)?.match(UUID)?.[0],
  }
}

/** The same for somebody who has signed in: a page of this server gets the cookie, which others would not keep. */
export function procedenciaConocida(c: Context): Procedencia {
  const desde = procedenciaDe(c)
  if (desde.sitio !== new URL(c.req.url).hostname) return desde
  const dispositivo = desde.dispositivo ?? randomUUID()
  setCookie(c, GALLETA, dispositivo, {
    path: '/auth/v1',
    httpOnly: true,
    sameSite: 'Lax',
    secure: c.req.header('origin')?.startsWith('https:') === true,
    maxAge: UN_ANO,
  })
  return { ...desde, dispositivo }
}

/** The longest name that a host can have: whatever is longer would only be kept. */
const LARGO_DE_HOST = 253

/** The host of a page on the web; the apps' own pages have none. */
export function anfitrionDe(direccion: string | undefined): string | undefined {
  const url = direccion ? URL.parse(direccion) : null
  return url && /^https?:$/.test(url.protocol) && url.hostname.length <= LARGO_DE_HOST
    ? url.hostname
    : undefined
}
