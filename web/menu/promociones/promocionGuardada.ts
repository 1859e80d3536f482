import type { PostgrestError } from '@supabase/supabase-js'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { borrarFila, enviarCambios, fijarEnFila } from '@/core/backend/filas.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import {
  type FormaPromocion,
  type FormaRanura,
  formaDePromocion,
  type Promocion,
  type Ranura,
  registroDePromocion,
  registroDeRanura,
} from '@/menu/promociones/Promocion.ts'

/** All promotions with their places, the newest first. */
export async function leerPromociones(empresa: string): Promise<Promocion[]> {
  const { data } = await clienteBackend
    .from('promotions')
    .select('*, ranuras:promotion_items(*), participantes:product_promotions(product_id)')
    .eq('company_id', empresa)
    .order('created_at', { ascending: false })
    .order('id', { referencedTable: 'ranuras' })
    .throwOnError()
  return data
}

export async function leerRanuras(promocion: string): Promise<Ranura[]> {
  const { data } = await clienteBackend
    .from('promotion_items')
    .select('*')
    .eq('promotion_id', promocion)
    .order('id')
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data
}

export async function leerDias(promocion: string): Promise<readonly string[]> {
  const { data } = await clienteBackend
    .from('promotions')
    .select('valid_days')
    .eq('id', promocion)
    .abortSignal(limiteDeEspera())
    .single()
    .throwOnError()
  return data.valid_days
}

interface PromocionPorGuardar {
  /** Made before the first attempt: if its answer gets lost, the next one must not make a second promotion. */
  readonly id: string
  /** As its form has read it; null for a new one. */
  readonly previa: Promocion | null
  readonly forma: FormaPromocion
  /** Null where nobody has touched them. */
  readonly ranuras: readonly FormaRanura[] | null
  /** The places as they were read. */
  readonly leidas: readonly FormaRanura[]
}

/** Stores what was changed of a promotion, with its places: all of it, or nothing changes. */
export async function guardarPromocion({
  id,
  previa,
  forma,
  ranuras,
  leidas,
}: PromocionPorGuardar): Promise<void> {
  const registro = registroDePromocion(forma)
  async function guardar(cambios: Partial<typeof registro>): Promise<PostgrestError | null> {
    const { error } = await clienteBackend
      .rpc('guardar_promocion', {
        p_promotion: id,
        p_nueva: previa === null,
        p_datos: cambios,
        p_ranuras: ranuras?.map(registroDeRanura) ?? null,
        ...(previa && { p_leidas: leidas.map(registroDeRanura), p_dias_leidos: previa.valid_days }),
      })
      .abortSignal(limiteDeEspera())
    return error
  }
  const error = await (previa
    ? enviarCambios({ ...registroDePromocion(formaDePromocion(previa)), id }, registro, guardar)
    : guardar(registro))
  if (error) throw error
}

export async function eliminarPromocion(id: string): Promise<void> {
  const error = await borrarFila('promotions', id)
  if (error) throw error
}

export async function activarPromocion(id: string, is_active: boolean): Promise<void> {
  const error = await fijarEnFila('promotions', id, { is_active })
  if (error) throw error
}
