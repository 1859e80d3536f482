/*
 * Reads one order by the token of its link, sending the publishable key in both headers, and gives
 * its caller either the order or an exception.
 */
import { CLAVE_PUBLICABLE, direccionBackend } from '@/core/backend/direccionBackend.ts'
import { leerJson } from '@/core/conexion/leerJson.ts'
import { urlConEmpresa } from '@/core/empresa/parametrosEmpresa.ts'
import type { PedidoPorLiga } from '@/ordering/seguimiento/PedidoPorLiga.ts'

/** The order behind a link. A refusal is thrown, in the words that people read. */
export async function leerPorLiga(token: string): Promise<PedidoPorLiga> {
  const url = urlConEmpresa(`${direccionBackend()}/functions/v1/order-status?t=${encodeURIComponent(token)}`)
  const respuesta = await fetch(url, {
    headers: { apikey: CLAVE_PUBLICABLE, authorization: `Bearer ${CLAVE_PUBLICABLE}` },
  })
  // The body is read before the status is judged, since a refusal carries its words there; an
  // empty error falls back to "No encontrado".
  const leido = await leerJson<PedidoPorLiga & { readonly error: string }>(respuesta)
  if (respuesta.ok) return leido as PedidoPorLiga
  throw new Error(leido.error || 'No encontrado')
}
