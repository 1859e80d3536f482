import type { Identidad, Verificador } from '../identidad.ts'

/** Who listens. Sessions that no row policy can tell apart share the key, and one check serves them all. */
export interface Persona {
  readonly clave: string
  readonly identidad: Identidad
  /** When the token ends, in milliseconds. */
  readonly vence: number
}

export async function personaDe(verificador: Verificador, token: string): Promise<Persona> {
  const reclamos = await verificador.reclamos(token)
  return {
    clave: JSON.stringify({ ...reclamos, iat: undefined, exp: undefined }),
    identidad: { rol: reclamos.role, reclamos, cabeceras: {}, metodo: 'GET', ruta: '/realtime/v1' },
    vence: reclamos.exp === undefined ? Number.POSITIVE_INFINITY : reclamos.exp * 1000,
  }
}
