import type { Session } from '@supabase/supabase-js'
import { vi } from 'vitest'

interface Peticion {
  readonly url: URL
  readonly cabeceras: Headers
  readonly metodo: string
  /** What was sent, read as JSON; undefined when nothing was. */
  readonly cuerpo: unknown
}

type Contestar = (peticion: Peticion) => unknown

/**
 * Answers the client's requests by the last step of their path: with a body, a whole `Response`, or an error for
 * no network. It returns the list of what was asked.
 */
export function fingirBackend(respuestas: Record<string, Contestar>): string[] {
  const pedidas: string[] = []
  vi.stubGlobal('fetch', async (destino: RequestInfo | URL, opciones?: RequestInit) => {
    const url = new URL(String(destino))
    const nombre = url.pathname.split('/').at(-1) ?? ''
    pedidas.push(nombre)
    const contestar = respuestas[nombre]
    if (!contestar) throw new TypeError('Failed to fetch')
    const corte = new Promise<never>((_, fallar) => {
      opciones?.signal?.addEventListener('abort', ({ target }) => fallar((target as AbortSignal).reason))
    })
    const respuesta = await Promise.race([
      contestar({
        url,
        cabeceras: new Headers(opciones?.headers),
        metodo: opciones?.method ?? 'GET',
        cuerpo: typeof opciones?.body === 'string' ? JSON.parse(opciones.body) : undefined,
      }),
      corte,
    ])
    return respuesta instanceof Response ? respuesta : Response.json(respuesta)
  })
  return pedidas
}

export function fingirRed(enLinea: boolean): void {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(enLinea)
  window.dispatchEvent(new Event(enLinea ? 'online' : 'offline'))
}

export const CLAVE_SESION = 'sb-backend-auth-token'

/** A session as the backend hands it out. The client reads its times from the token too. */
export function sesionDe(userId: string, venceEnSegundos = 3600): Session {
  const ahora = Math.floor(Date.now() / 1000)
  const parte = (datos: object) => btoa(JSON.stringify(datos)).replace(/=+$/, '')
  const reclamos = { sub: userId, exp: ahora + venceEnSegundos, iat: ahora }
  return {
    access_token: `${parte({ alg: 'HS256', typ: 'JWT' })}.${parte(reclamos)}.firmada1`,
    refresh_token: `renovar-${userId}`,
    token_type: 'bearer',
    expires_in: venceEnSegundos,
    expires_at: reclamos.exp,
    user: {
      id: userId,
      email: `${userId}@demo.test`,
      aud: 'authenticated',
      app_metadata: {},
      user_metadata: {},
      created_at: '2027-01-01T00:00:00Z',
    },
  }
}

export function guardarSesion(sesion: Session): void {
  localStorage.setItem(CLAVE_SESION, JSON.stringify(sesion))
}
