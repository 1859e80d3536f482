import type { Session, SupportedStorage } from '@supabase/supabase-js'
import { claveSesionBackend } from '@/core/backend/direccionBackend.ts'
import { recordado, recordadoJson, recordar } from '@/core/local/memoriaDeEquipo.ts'

type OyenteDeSesion = (sesion: Session | null) => void

const oyentes = new Set<OyenteDeSesion>()

export function leerSesionGuardada(): Session | null {
  const clave = claveSesionBackend()
  if (!clave) return null
  const sesion = recordadoJson(clave) as Partial<Session> | null
  if (typeof sesion?.access_token !== 'string' || typeof sesion.refresh_token !== 'string') return null
  const aparte = recordadoJson(`${clave}-user`) as { user?: Session['user'] } | null
  const user = conId(sesion.user) ?? conId(aparte?.user)
  return user ? ({ ...sesion, user } as Session) : null
}

/**
 * The end of a session is counted by the device's own clock from the moment its token arrived. The backend's clock
 * may tell another time, and the token would seem to have ended long ago, or to last too long.
 */
export function guardarSesion(sesion: Session): void {
  const clave = claveSesionBackend()
  if (!clave) return
  const anterior = leerSesionGuardada()
  const expires_at =
    anterior?.access_token === sesion.access_token
      ? anterior.expires_at
      : Math.floor(Date.now() / 1000) + sesion.expires_in
  recordar(clave, JSON.stringify({ ...sesion, expires_at }))
}

export function borrarSesionGuardada(): void {
  const clave = claveSesionBackend()
  if (!clave) return
  recordar(clave, null)
  recordar(`${clave}-user`, null)
}

/** Tells what the client library does not: a session that was renewed here, or changed in another tab. */
export function seguirSesionGuardada(oyente: OyenteDeSesion): () => void {
  function alCambiar({ key }: StorageEvent) {
    // Without a key, the whole storage was cleared.
    if (key !== null && key !== claveSesionBackend()) return
    oyente(leerSesionGuardada())
  }
  oyentes.add(oyente)
  globalThis.window?.addEventListener('storage', alCambiar)
  return () => {
    oyentes.delete(oyente)
    window.removeEventListener('storage', alCambiar)
  }
}

export function anunciarSesion(sesion: Session): void {
  for (const oyente of oyentes) oyente(sesion)
}

/**
 * The store as the client library sees it: no session in it ever ends. The library would renew an ended one itself,
 * keep everybody waiting for half a minute, and remember a failure for another. `renovarSesion` renews instead.
 */
export const almacenDeSesion: SupportedStorage = {
  getItem(clave) {
    const sesion = clave === claveSesionBackend() ? leerSesionGuardada() : null
    return sesion ? JSON.stringify({ ...sesion, expires_at: null }) : recordado(clave)
  },
  setItem(clave, texto) {
    if (clave === claveSesionBackend()) guardarSesion(JSON.parse(texto))
    else recordar(clave, texto)
  },
  removeItem: (clave) => recordar(clave, null),
}

function conId(usuario: Session['user'] | undefined): Session['user'] | null {
  return typeof usuario?.id === 'string' ? usuario : null
}
