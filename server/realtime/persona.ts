import type { Reclamos, RolDeBase, Verificador } from '../identidad.ts'

/** Who listens. */
export interface Persona {
  readonly rol: RolDeBase
  /**
   * The claims that policies are asked with, as JSON. They do not tell the sign-ins of a person apart, so that one
   * question serves them all; nor what people say of themselves, by which no policy decides and everybody could be
   * hundreds.
   */
  readonly clave: string
  /** The sign-in behind the token. The feed ends with it. */
  readonly sesion: string | null
  /** When the token ends, in milliseconds. */
  readonly vence: number
}

export async function personaDe(verificador: Verificador, token: string): Promise<Persona> {
  const reclamos = await verificador.reclamos(token)
  const { session_id: sesion, exp } = reclamos
  return {
    rol: reclamos.role,
    clave: JSON.stringify(loQueSePregunta(reclamos)),
    sesion: sesion ?? null,
    vence: exp === undefined ? Number.POSITIVE_INFINITY : exp * 1000,
  }
}

const loQueSePregunta = (reclamos: Reclamos): object => ({
  ...reclamos,
  user_metadata: undefined,
  iat: undefined,
  exp: undefined,
  session_id: undefined,
  amr: undefined,
})
