import type { Session } from '@supabase/supabase-js'
import { claveSesionBackend } from '@/core/backend/direccionBackend.ts'

/**
 * The session as the backend client left it on the device. The client itself hands out an expired one only once the
 * network has renewed it.
 */
export function leerSesionGuardada(): Session | null {
  const clave = claveSesionBackend()
  if (!clave) return null
  try {
    const sesion: Partial<Session> | null = leerJson(clave)
    if (typeof sesion?.access_token !== 'string' || typeof sesion.refresh_token !== 'string') return null
    const user = conId(sesion.user) ?? conId(leerJson<{ user?: Session['user'] }>(`${clave}-user`)?.user)
    return user ? ({ ...sesion, user } as Session) : null
  } catch {
    return null
  }
}

export function borrarSesionGuardada(): void {
  const clave = claveSesionBackend()
  if (!clave) return
  try {
    localStorage.removeItem(clave)
    localStorage.removeItem(`${clave}-user`)
  } catch {
    // Where storage is closed, no session was kept either.
  }
}

/** Calls `oyente` when another tab signs out. Without network the backend client's own notice never comes. */
export function alSalirEnOtraPestana(oyente: () => void): () => void {
  function alCambiar({ key, newValue }: StorageEvent) {
    if (key === claveSesionBackend() && newValue === null) oyente()
  }
  window.addEventListener('storage', alCambiar)
  return () => window.removeEventListener('storage', alCambiar)
}

function leerJson<Valor>(clave: string): Valor | null {
  return JSON.parse(localStorage.getItem(clave) ?? 'null')
}

function conId(usuario: Session['user'] | undefined): Session['user'] | null {
  return typeof usuario?.id === 'string' ? usuario : null
}
