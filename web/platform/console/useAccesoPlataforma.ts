import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'

/**
 * Whether the account runs the platform; undefined until the backend has said so. Whatever it answers but a plain yes is
 * a no. Each account has an answer of its own, so one that comes late lets nobody else in.
 */
export function useAccesoPlataforma(userId: string | undefined) {
  const { datos, falla, cargar } = useLectura({
    clave: ['acceso a la consola', userId],
    leer: preguntarAcceso,
    activa: userId !== undefined,
  })
  return { acceso: datos, sinRespuesta: falla, confirmar: cargar }
}

async function preguntarAcceso(): Promise<boolean> {
  const { data, error } = await rpcSeguro('is_platform_admin', {} as never, {
    esperaMs: PACIENCIA_LARGA_MS,
  })
  // Asked again: a line that failed tells nothing of who may enter.
  if (esErrorTransitorio(error)) throw error
  return !error && data === true
}
