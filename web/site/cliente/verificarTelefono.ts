import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'
import { parametrosEmpresa, urlConEmpresa } from '@/core/empresa/parametrosEmpresa.ts'
import { llamarApiCliente } from '@/site/pedidos/llamarApiCliente.ts'

type Paso =
  | { readonly accion: 'estado' }
  | { readonly accion: 'enviar'; readonly telefono: string }
  | { readonly accion: 'verificar'; readonly telefono: string; readonly codigo: string }

interface Respuesta {
  readonly ok?: boolean
  /** False where the restaurant has switched the codes off. */
  readonly activo?: boolean
  /** What a new customer gets off his first order. */
  readonly cupon?: { readonly codigo: string; readonly porcentaje: number } | null
  /** Seconds until another code can be asked for. */
  readonly espera?: number
  /** Proves to the backend that the number is the customer's. */
  readonly token?: string
  readonly error?: string
}

const ESPERA_POR_OMISION = 60
const SIN_RESPUESTA: Respuesta = { error: 'No se pudo conectar. Revisa tu internet.' }

/** Asks the function that proves telephone numbers. It never fails: what went wrong is in `error`. */
export async function pedirVerificacion(paso: Paso): Promise<Respuesta> {
  try {
    const respuesta = await fetch(urlConEmpresa(`${direccionBackend()}/functions/v1/verificar-telefono`), {
      method: 'POST',
      headers: {
        'content-type': 'application/json',
        apikey: CLAVE_PUBLICABLE,
        authorization: `Bearer ${CLAVE_PUBLICABLE}`,
      },
      body: JSON.stringify({ ...parametrosEmpresa(), ...paso }),
      signal: AbortSignal.timeout(PACIENCIA_LARGA_MS),
    })
    return (await respuesta.json()) ?? SIN_RESPUESTA
  } catch {
    return SIN_RESPUESTA
  }
}

/** Sends a code by text message and gives the seconds until the next one can be asked for. */
export async function enviarCodigoTelefono(telefono: string): Promise<number> {
  const { ok, espera, error } = await pedirVerificacion({ accion: 'enviar', telefono })
  if (ok !== true) throw new Error(error || 'No pudimos mandar el SMS.')
  return Number(espera) || ESPERA_POR_OMISION
}

/** Proves the signed-in customer's number; whoever calls this loads the customer again. */
export async function verificarCodigoTelefono(telefono: string, codigo: string): Promise<void> {
  const { token, error } = await pedirVerificacion({ accion: 'verificar', telefono, codigo })
  if (!token) throw new Error(error || 'Código incorrecto.')
  await llamarApiCliente('verificar_telefono', { method: 'POST', body: { token } })
}
