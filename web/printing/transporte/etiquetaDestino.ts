/*
 * Turns a stored destination into a label; the port shows only when it differs from `PUERTO_RAW`.
 */
import { leerDestinoRed, PUERTO_RAW } from '@/printing/leerDestinoRed.ts'

/** A destination as people read it. */
export function etiquetaDestino(destino: string | null | undefined): string {
  const red = leerDestinoRed(destino)
  if (!red) return destino ?? ''
  return `Red ${red.host}${red.port === PUERTO_RAW ? '' : `:${red.port}`}`
}
