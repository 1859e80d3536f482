import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { servicioActual, zonaHorariaActiva } from '@/core/empresa/sucursalActual.ts'
import { faltaEnRanuras } from '@/menu/promociones/Promocion.ts'
import { type CanalPromocion, momentoEnZona, promocionVigente } from '@/menu/promociones/promocionVigente.ts'

/** One group of products that the buyer of a promotion picks from. */
type RanuraPromocion = Fila<'promotion_items'>

export type PromocionDelDia = Fila<'promotions'> & { readonly ranuras: readonly RanuraPromocion[] }

/** Whether the product may be picked for this place. The backend knows the same rule as `promocion_completa`. */
export function cabeEnRanura(
  { must_be_participant, category_id }: Pick<RanuraPromocion, 'must_be_participant' | 'category_id'>,
  producto: { readonly id: string; readonly category_id: string },
  participantes: ReadonlySet<string> | undefined,
): boolean {
  if (must_be_participant) return participantes?.has(producto.id) ?? false
  return !category_id || producto.category_id === category_id
}

interface PromocionesDelDia {
  readonly promociones: readonly PromocionDelDia[]
  /** The products that take part in each promotion, by its id. */
  readonly participantes: ReadonlyMap<string, ReadonlySet<string>>
}

/** What can be offered now on this channel. */
export async function leerPromociones(canal: CanalPromocion): Promise<PromocionesDelDia> {
  const [promociones, ranuras, vinculos] = await Promise.all([
    clienteBackend.from('promotions').select('*').eq('is_active', true).order('name').throwOnError(),
    clienteBackend.from('promotion_items').select('*').order('id').throwOnError(),
    clienteBackend.from('product_promotions').select('product_id, promotion_id').throwOnError(),
  ])
  const participantes = new Map<string, Set<string>>()
  for (const { product_id, promotion_id } of vinculos.data) {
    const productos = participantes.get(promotion_id) ?? new Set()
    participantes.set(promotion_id, productos.add(product_id))
  }
  const momento = momentoEnZona(zonaHorariaActiva(), undefined, servicioActual())
  const completas = promociones.data
    .map((promocion) => ({
      ...promocion,
      ranuras: ranuras.data.filter(({ promotion_id }) => promotion_id === promocion.id),
    }))
    .filter((promocion) => !faltaEnRanuras(promocion, promocion.ranuras))
  return {
    promociones: completas.filter((promocion) => promocionVigente(promocion, canal, momento)),
    participantes,
  }
}
