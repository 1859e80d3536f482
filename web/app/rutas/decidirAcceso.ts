import type { Rol } from '@/core/sesion/Rol.ts'
import { esRol, rutaInicioPorRol } from '@/core/sesion/rutaInicioPorRol.ts'

interface Persona {
  readonly conSesion: boolean
  /** The session, or the role in it, is still being read. */
  readonly cargando: boolean
  readonly role: string | null
  readonly companyId: string | null
  /** Whether somebody without a restaurant runs the platform; null until the backend has answered. */
  readonly esPlataforma: boolean | null
}

type Acceso =
  { tipo: 'esperar' } | { tipo: 'pasar' } | { tipo: 'ir'; ruta: string } | { tipo: 'rolDesconocido' }

/** Whether a person may open a screen that is meant for these roles, and where to go instead. */
export function decidirAcceso(persona: Persona, roles: readonly Rol[]): Acceso {
  const { role, companyId, esPlataforma } = persona
  if (persona.cargando) return { tipo: 'esperar' }
  if (!persona.conSesion) return { tipo: 'ir', ruta: '/pos' }
  if (!role || !companyId) {
    if (esPlataforma === null) return { tipo: 'esperar' }
    return { tipo: 'ir', ruta: esPlataforma ? '/plataforma' : '/pos' }
  }
  // No screen is meant for such a role, so every other place would send the person back here.
  if (!esRol(role)) return { tipo: 'rolDesconocido' }
  return roles.includes(role) ? { tipo: 'pasar' } : { tipo: 'ir', ruta: rutaInicioPorRol(role) }
}
