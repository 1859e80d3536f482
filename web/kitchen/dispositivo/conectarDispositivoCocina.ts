import { FunctionsHttpError } from '@supabase/supabase-js'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import type { CredencialCocina } from '@/kitchen/dispositivo/CredencialCocina.ts'

const LIMITE_MS = 15_000
const RECHAZOS = new Set<unknown>(['codigo_invalido', 'codigo_revocado', 'sucursal_invalida'])
const TEXTO_DE_RECHAZO = /c[oó]digo.*inv[aá]lido|sucursal no v[aá]lida|revocad/is

type ResultadoConexion = { readonly ok: true } | FalloConexion

export interface FalloConexion {
  readonly ok: false
  /** Whether the code itself was refused, or the same may work later. */
  readonly tipo: 'reintentar' | 'invalido'
  readonly status: number | null
  readonly mensaje: string | null
}

const fallo = (datos: Partial<FalloConexion> = {}): FalloConexion => ({
  ok: false,
  tipo: 'reintentar',
  status: null,
  mensaje: null,
  ...datos,
})

/** Signs this device in with a kitchen's code. It never throws. */
export async function conectarDispositivoCocina(credencial: CredencialCocina): Promise<ResultadoConexion> {
  const antes = leerSesionGuardada()?.user.id
  try {
    const { data, error } = await clienteBackend.functions.invoke<{
      access_token?: string
      refresh_token?: string
    }>('kitchen-auth', { body: credencial, signal: AbortSignal.timeout(LIMITE_MS) })
    if (error) return leerFallo(error)
    const { access_token, refresh_token = '' } = data ?? {}
    if (!access_token) return fallo()
    // Somebody has signed in on this device meanwhile, in another window: the screen works under that account.
    const ahora = leerSesionGuardada()?.user.id
    if (ahora && ahora !== antes) return { ok: true }
    const sesion = await clienteBackend.auth.setSession({ access_token, refresh_token })
    return sesion.error ? fallo() : { ok: true }
  } catch {
    return fallo()
  }
}

async function leerFallo(error: unknown): Promise<FalloConexion> {
  const respuesta: unknown = error instanceof FunctionsHttpError ? error.context : null
  if (!(respuesta instanceof Response)) return fallo()
  const cuerpo: unknown = await respuesta.json().catch(() => null)
  const { error: mensaje } = (cuerpo ?? {}) as { error?: unknown }
  return fallo({
    tipo: clasificarErrorCocina(respuesta.status, cuerpo),
    status: respuesta.status,
    mensaje: typeof mensaje === 'string' ? mensaje : null,
  })
}

/** A refused code is asked for again; anything else may pass by itself. */
export function clasificarErrorCocina(status: number | null, cuerpo: unknown): FalloConexion['tipo'] {
  if (status !== 401 && status !== 403) return 'reintentar'
  const { code, error } = (cuerpo ?? {}) as { code?: unknown; error?: unknown }
  const rechazado = RECHAZOS.has(code) || (typeof error === 'string' && TEXTO_DE_RECHAZO.test(error))
  return rechazado ? 'invalido' : 'reintentar'
}

/** 2, 4, 8, 16, 32 and then 60 seconds; always 60 after too many tries. */
export function esperaReintento(intentos: number, status: number | null): number {
  return status === 429 ? 60_000 : Math.min(60_000, 2_000 * 2 ** Math.max(0, intentos))
}
