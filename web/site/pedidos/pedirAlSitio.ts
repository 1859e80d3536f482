/*
 * Sends a request to the backend function behind the site and turns the reply into data or a
 * thrown error. The caller chooses the bearer token, while the publishable key goes along as
 * `apikey` either way. The company's parameters are added here, so callers pass only their own.
 */
import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import { pedirDatos } from '@/core/backend/pedirDatos.ts'
import { leerJson } from '@/core/conexion/leerJson.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'
import { parametrosEmpresa } from '@/core/empresa/parametrosEmpresa.ts'

export interface Peticion {
  readonly method?: 'GET' | 'POST' | 'PATCH' | 'DELETE'
  readonly params?: Readonly<Record<string, string>>
  readonly body?: unknown
  /** What people read when the backend does not say what went wrong. */
  readonly siFalla?: string
}

/** Asks the function that serves the restaurant's site. A refusal is thrown, in the words that people read. */
export async function pedirAlSitio<Respuesta extends object>(
  accion: string,
  token: string,
  {
    method = 'GET',
    params,
    body,
    siFalla = 'Ocurrió un error',
    cabeceras,
  }: Peticion & { readonly cabeceras?: Readonly<Record<string, string>> },
): Promise<Partial<Respuesta>> {
  // Later entries win: a caller's param replaces a company parameter of the same name, and one
  // named `action` would replace `accion`.
  const busqueda = new URLSearchParams({ action: accion, ...parametrosEmpresa(), ...params })
  const respuesta = await pedirDatos(`${direccionBackend()}/functions/v1/public-menu?${busqueda}`, {
    method,
    headers: {
      'content-type': 'application/json',
      apikey: CLAVE_PUBLICABLE,
      authorization: `Bearer ${token}`,
      ...cabeceras,
    },
    ...(body !== undefined && { body: JSON.stringify(body) }),
    signal: AbortSignal.timeout(PACIENCIA_LARGA_MS),
  })
  // Read before the status is looked at, because a refusal explains itself in the body too.
  const leido = await leerJson<Respuesta & { error: unknown; code: unknown; detalle: unknown }>(respuesta)
  if (respuesta.ok) return leido
  const { error, code, detalle } = leido
  // An `error` that is empty or not text gives way to `siFalla`. `detalle` travels only beside a
  // textual `code`.
  throw Object.assign(new Error(typeof error === 'string' && error ? error : siFalla), {
    status: respuesta.status,
    ...(typeof code === 'string' && { code, detalle }),
  })
}
