import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'

/** A stage reads many photos; the backend gives it up before this. */
const PACIENCIA_DE_GENERADOR_MS = 160_000
const SIN_RESPUESTA = 'El servidor no contestó. Revisa tu conexión e intenta de nuevo.'

interface DatosDeError {
  /** Whether asking again by itself is of no use. */
  readonly definitivo?: boolean
  /** Of the answer; null when none came. */
  readonly status?: number | null
}

/** Why the generator of sites did not do something, in words for people. */
export class ErrorSitioIA extends Error {
  readonly definitivo: boolean
  readonly status: number | null

  constructor(mensaje: string, { definitivo = false, status = null }: DatosDeError = {}) {
    super(mensaje)
    this.definitivo = definitivo
    this.status = status
  }
}

/** What a person reads of anything that failed here. */
export async function textoErrorSitioIA(fallo: unknown): Promise<string> {
  const { message, context } = Object(fallo) as { readonly message?: unknown; readonly context?: unknown }
  if (context instanceof Response) {
    const { error, message: dicho } = Object(
      await context
        .clone()
        .json()
        .catch(() => null),
    )
    if (error || dicho) return String(error || dicho)
  }
  if (esErrorDeRed(fallo)) return mensajeDeError(fallo)
  return message ? String(message) : 'Algo salió mal. Intenta de nuevo.'
}

/** Asks the generator for one of its actions. What goes wrong is an `ErrorSitioIA`. */
export async function llamarSitioIA(
  cuerpo: Readonly<Record<string, unknown>>,
): Promise<Readonly<Record<string, unknown>>> {
  const { data, error } = await clienteBackend.functions.invoke('sitio-ia', {
    body: { ...cuerpo },
    signal: AbortSignal.timeout(PACIENCIA_DE_GENERADOR_MS),
  })
  if (error) {
    const respuesta: unknown = error.context
    const status = respuesta instanceof Response ? respuesta.status : null
    if (status === null) console.error('[sitio-ia]', error)
    throw new ErrorSitioIA(status === null ? SIN_RESPUESTA : await textoErrorSitioIA(error), {
      definitivo: status !== null && status >= 400 && status < 500,
      status,
    })
  }
  // A hotel's sign-in page comes with status 200, but as a text.
  if (typeof data === 'string') throw new ErrorSitioIA(SIN_RESPUESTA)
  if (data?.error) throw new ErrorSitioIA(String(data.error), { definitivo: true })
  return data ?? {}
}
