import type { Fila } from '@/core/backend/Fila.ts'
import { SEMANA } from '@/core/fechas/semana.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { escribirImporte, esImporte, leerImporte } from '@/ui/importe.ts'

export type Ranura = Fila<'promotion_items'>
export type Promocion = Fila<'promotions'> & {
  readonly ranuras: readonly Ranura[]
  /** The products that take part. */
  readonly participantes: readonly { readonly product_id: string }[]
}

export function textoDias(dias: readonly string[] | null): string {
  if (!dias?.length || dias.length === SEMANA.length) return 'Todos los días'
  return dias.map((dia) => SEMANA.find(({ clave }) => clave === dia)?.nombre ?? dia).join(', ')
}

const horaCorta = (hora: string | null) => hora?.slice(0, 5) ?? ''

/** The hours in which it holds; null for the whole day. */
export function textoHorario({
  valid_from_time: desde,
  valid_until_time: hasta,
}: Pick<Promocion, 'valid_from_time' | 'valid_until_time'>): string | null {
  return desde || hasta ? `${horaCorta(desde)} - ${horaCorta(hasta)}` : null
}

export const esTresPorDos = ({ promotion_type }: Pick<Promocion, 'promotion_type'>) =>
  promotion_type === 'discount_cheapest'

/** "2x1" where two dishes make one up. */
export function llevaYPaga(ranuras: readonly Pick<Ranura, 'quantity'>[]): string {
  const lleva = ranuras.reduce((suma, { quantity }) => suma + quantity, 0)
  return lleva > 1 ? `${lleva}x${lleva - 1}` : '3x2'
}

/** Why nobody gets a promotion with these places; null when people do. The backend knows the same rule as `lleva_platillos`. */
export function faltaEnRanuras(
  promocion: Pick<Promocion, 'promotion_type'>,
  ranuras: readonly Pick<Ranura, 'quantity'>[],
): string | null {
  const lleva = ranuras.reduce((suma, { quantity }) => suma + quantity, 0)
  if (lleva === 0) return 'Agrega los productos que incluye.'
  return esTresPorDos(promocion) && lleva === 1
    ? 'Sube la cantidad a 2 o más: con un solo producto se regalaría todo.'
    : null
}

/** Why nobody gets the promotion, though it is active; null when people do. */
export function faltaParaOfrecer(promocion: Promocion): string | null {
  const { ranuras, participantes, valid_dine_in, valid_delivery, valid_pickup } = promocion
  if (!valid_dine_in && !valid_delivery && !valid_pickup) return 'Marca dónde vale.'
  if (participantes.length === 0 && ranuras.some(({ must_be_participant }) => must_be_participant)) {
    return 'Abre los platillos que participan y actívala en cada uno.'
  }
  return faltaEnRanuras(promocion, ranuras)
}

/** A promotion as it is typed. */
export interface FormaPromocion
  extends Pick<
    Promocion,
    'name' | 'is_active' | 'valid_dine_in' | 'valid_delivery' | 'valid_pickup' | 'promotion_type'
  > {
  readonly description: string
  readonly price: string
  readonly valid_days: readonly string[]
  readonly valid_from_time: string
  readonly valid_until_time: string
}

const NUEVA: FormaPromocion = {
  name: '',
  description: '',
  price: '',
  is_active: true,
  valid_dine_in: true,
  valid_delivery: true,
  valid_pickup: true,
  valid_days: [],
  promotion_type: 'fixed_price',
  valid_from_time: '',
  valid_until_time: '',
}

export function formaDePromocion(promocion: Promocion | null): FormaPromocion {
  if (!promocion) return NUEVA
  const { name, is_active, valid_dine_in, valid_delivery, valid_pickup, promotion_type } = promocion
  return {
    name,
    is_active,
    valid_dine_in,
    valid_delivery,
    valid_pickup,
    promotion_type,
    description: promocion.description ?? '',
    // A 3x2 has no price and is stored with 0: made a promotion of a fixed price, it would be sold for that.
    price: esTresPorDos(promocion) ? '' : escribirImporte(promocion.price),
    valid_days: promocion.valid_days,
    valid_from_time: horaCorta(promocion.valid_from_time),
    valid_until_time: horaCorta(promocion.valid_until_time),
  }
}

/** What keeps a promotion from being saved; null when nothing does. */
export function faltaEnPromocion({ name, promotion_type, price }: FormaPromocion): string | null {
  if (!name.trim()) return 'El nombre es requerido'
  return promotion_type === 'fixed_price' && !esImporte(price)
    ? 'El precio es requerido para promociones de precio fijo'
    : null
}

export function registroDePromocion(forma: FormaPromocion) {
  return {
    ...forma,
    description: forma.description || null,
    price: esTresPorDos(forma) ? 0 : leerImporte(forma.price),
    valid_days: [...forma.valid_days],
    valid_from_time: forma.valid_from_time || null,
    valid_until_time: forma.valid_until_time || null,
  }
}

/** One of the places that the buyer fills, as it is typed. */
export interface FormaRanura
  extends Pick<Ranura, 'category_id' | 'product_id' | 'item_label' | 'must_be_participant'> {
  readonly clave: string
  readonly cantidad: string
}

export function formaDeRanura(ranura: Omit<Ranura, 'id' | 'company_id' | 'promotion_id'>): FormaRanura {
  const { category_id, product_id, item_label, must_be_participant, quantity } = ranura
  return {
    clave: nuevoUuid(),
    category_id,
    product_id,
    item_label,
    must_be_participant,
    cantidad: String(quantity),
  }
}

export function datosDeRanura(forma: FormaRanura) {
  const { category_id, product_id, ...dice } = registroDeRanura(forma)
  return [[category_id, product_id], dice] as const
}

export function registroDeRanura({ clave: _, cantidad, ...ranura }: FormaRanura) {
  return { ...ranura, quantity: Math.max(1, Number.parseInt(cantidad, 10) || 1) }
}
