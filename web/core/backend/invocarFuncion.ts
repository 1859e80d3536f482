import { FunctionsHttpError } from '@supabase/supabase-js'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'

/** The code of a call that got no answer: its work may have been done or not. */
export const SIN_RESPUESTA = 'sin_respuesta'

export type RespuestaDeFuncion<Datos> =
  | { readonly datos: Datos; readonly fallo: null }
  | {
      readonly datos: null
      readonly fallo: {
        /** What the function says to the person who asked; null when it gave no words. */
        readonly mensaje: string | null
        readonly codigo: string | null
        /** The whole refusal, for what else it may bring. */
        readonly rechazo?: object | null
      }
    }

/** Calls one of the backend's functions as the signed-in person. It never throws. */
export async function invocarFuncion<Datos>(
  nombre: string,
  cuerpo: Record<string, unknown>,
): Promise<RespuestaDeFuncion<Datos>> {
  const { data, error } = await clienteBackend.functions.invoke<Datos>(nombre, {
    body: cuerpo,
    signal: AbortSignal.timeout(PACIENCIA_LARGA_MS),
  })
  // A hotel's sign-in page comes with status 200, but as a text.
  if (error ? !(error instanceof FunctionsHttpError) : typeof data === 'string') {
    console.error(nombre, error ?? data)
    const mensaje = 'El servidor no contestó. Revisa tu conexión e intenta de nuevo.'
    return { datos: null, fallo: { mensaje, codigo: SIN_RESPUESTA } }
  }
  // A refusal says why in its body, whatever its status.
  const leido: { error?: unknown; code?: unknown } | null = error
    ? await (error.context as Response).json().catch(() => null)
    : data
  if (!error && data && !leido?.error) return { datos: data, fallo: null }
  const texto = (valor: unknown) => (typeof valor === 'string' && valor ? valor : null)
  return { datos: null, fallo: { mensaje: texto(leido?.error), codigo: texto(leido?.code), rechazo: leido } }
}
