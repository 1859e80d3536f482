import type { BaseDatos } from '../database/base.ts'
import type { RolDeBase, Verificador } from '../identidad.ts'

/** Whoever listens to changes, as the policies see him. */
export interface Persona {
  readonly rol: RolDeBase
  /**
   * The claims that policies are asked with, as JSON: who it is and nothing else. One question then serves all
   * sign-ins of a person, and nobody is thousands by changing his address.
   */
  readonly clave: string
  /** The team whose rows are the only ones that this listener hears of; null for all that the policies allow. */
  readonly equipo: string | null
  /** The session behind the token. The feed ends with it. */
  readonly sesion: string | null
  /** When the token ends, in milliseconds. */
  readonly vence: number
}

export async function personaDe(base: BaseDatos, verificador: Verificador, token: string): Promise<Persona> {
  const reclamos = await verificador.reclamos(token)
  const { role: rol, sub, session_id: sesion, exp } = reclamos
  return {
    rol,
    clave: JSON.stringify({ role: rol, sub }),
    equipo: await base.equipoDe(reclamos),
    sesion: sesion ?? null,
    vence: exp === undefined ? Number.POSITIVE_INFINITY : exp * 1000,
  }
}

/** Whether a row of that team is certainly none of the listener's. */
export const esDeOtro = (persona: Persona, equipo: string | null): boolean =>
  persona.equipo !== null && equipo !== null && persona.equipo !== equipo
