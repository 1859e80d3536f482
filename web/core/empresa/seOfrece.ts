import type { OfertaDelSitio } from '@/core/empresa/Empresa.ts'
import { empresaActual } from '@/core/empresa/empresaActual.ts'

/**
 * Whether the restaurant's site may promise this: what it says of itself also stands in search engines. Where nobody has asked,
 * as in the staff's previews, it may. With `sucursal`, the identifier of a branch, whether that one takes orders in this way.
 */
export function seOfrece(que: keyof OfertaDelSitio, sucursal?: string): boolean {
  const oferta = empresaActual()?.ofrece?.[que] ?? true
  if (typeof oferta === 'boolean') return oferta
  return sucursal === undefined ? oferta.length > 0 : oferta.includes(sucursal)
}
