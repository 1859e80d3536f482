import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'
import { parametrosEmpresa, urlConEmpresa } from '@/core/empresa/parametrosEmpresa.ts'

/** Asks a function of the backend for somebody who has not signed in. It never fails: what went wrong is in `error`. */
export async function preguntarSinCuenta<Respuesta extends { readonly error?: string }>(
  funcion: string,
  cuerpo: object,
): Promise<Respuesta> {
  const dicho = await fetch(urlConEmpresa(`${direccionBackend()}/functions/v1/${funcion}`), {
    method: 'POST',
    headers: {
      'content-type': 'application/json',
      apikey: CLAVE_PUBLICABLE,
      authorization: `Bearer ${CLAVE_PUBLICABLE}`,
    },
    body: JSON.stringify({ ...parametrosEmpresa(), ...cuerpo }),
    signal: AbortSignal.timeout(PACIENCIA_LARGA_MS),
  })
    .then((respuesta) => respuesta.json())
    .catch(() => null)
  return dicho ?? { error: 'No se pudo conectar. Revisa tu internet.' }
}
