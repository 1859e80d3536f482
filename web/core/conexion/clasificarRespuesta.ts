import { marcarEnLinea, marcarSinConexion } from '@/core/conexion/conexion.ts'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'

/** What an answer of the backend comes to; the connectivity store learns from it whether the network works. */
export function clasificarRespuesta({
  error,
  status,
}: {
  error: unknown
  status: number
}): 'contestada' | 'rechazada' | 'sinRed' {
  if (!error) {
    marcarEnLinea()
    return 'contestada'
  }
  if (!esErrorDeRed(error, status)) return 'rechazada'
  marcarSinConexion()
  return 'sinRed'
}
