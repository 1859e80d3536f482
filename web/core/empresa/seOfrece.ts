import type { OfertaDelSitio } from '@/core/empresa/Empresa.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'

/**
 * Whether the restaurant's site may promise this: what it says of itself also stands in search engines. Where nobody has asked,
 * as in the staff's previews, it may. With `sucursal`, the identifier of a branch, whether that one brings orders.
 */
export function seOfrece(que: keyof OfertaDelSitio, sucursal?: string): boolean {
  const oferta = empresaActual()?.ofrece
  if (!oferta) return true
  if (que !== 'domicilio') return oferta[que]
  return sucursal === undefined ? oferta.domicilio.length > 0 : oferta.domicilio.includes(sucursal)
}
