import { preguntarSinCuenta } from '@/site/cliente/preguntarSinCuenta.ts'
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

/** Asks the function that proves telephone numbers. */
export const pedirVerificacion = (paso: Paso) => preguntarSinCuenta<Respuesta>('verificar-telefono', paso)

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
