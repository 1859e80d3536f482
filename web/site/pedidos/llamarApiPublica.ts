import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'

interface Peticion {
  readonly method?: 'GET' | 'POST'
  readonly body?: unknown
  /** The signed-in customer's token, where the answer depends on who asks. */
  readonly tokenDeCliente?: string | null
  /** What people read when the backend does not say what went wrong. */
  readonly siFalla?: string
}

/** Asks what the restaurant's site may ask without an account. A refusal is thrown, in the words that people read. */
export async function llamarApiPublica<Respuesta extends object>(
  accion: string,
  { method = 'GET', body, tokenDeCliente, siFalla = 'Ocurrió un error' }: Peticion = {},
): Promise<Partial<Respuesta>> {
  const empresa = idEmpresaActual()
  const busqueda = new URLSearchParams({ action: accion, ...(empresa && { company: empresa }) })
  const respuesta = await fetch(`${direccionBackend()}/functions/v1/public-menu?${busqueda}`, {
    method,
    headers: {
      'content-type': 'application/json',
      apikey: CLAVE_PUBLICABLE,
      authorization: `Bearer ${CLAVE_PUBLICABLE}`,
      ...(tokenDeCliente && { 'x-cliente-token': tokenDeCliente }),
    },
    ...(body !== undefined && { body: JSON.stringify(body) }),
    signal: AbortSignal.timeout(PACIENCIA_LARGA_MS),
  })
  const leido: Partial<Respuesta> & { error?: unknown } = await respuesta.json().catch(() => ({}))
  if (respuesta.ok) return leido
  throw new Error(typeof leido.error === 'string' && leido.error ? leido.error : siFalla)
}
