import { SIN_FILA } from '@/core/backend/codigosDeRechazo.ts'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'

/** What a person reads about something that failed: the backend's own words where they are meant for people. */
export function mensajeDeError(error: unknown, respaldo = 'Intenta de nuevo'): string {
  if (esErrorDeRed(error)) return 'No hay conexión con el servidor.'
  const { code } = (error ?? {}) as { code?: string }
  return code === SIN_FILA ? 'Ya no existe.' : palabrasDelError(error, respaldo)
}
