import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import type { Proteina } from '@/menu/proteinas/Proteina.ts'

export async function leerProteinas(productId: string): Promise<Proteina[]> {
  const { data } = await clienteBackend
    .from('product_proteins')
    .select('id, name, price, is_active')
    .eq('product_id', productId)
    .order('sort_order')
    .order('id')
    .abortSignal(limiteDeEspera())
    .throwOnError()
  return data.map((proteina) => ({ ...proteina, price: Number(proteina.price) }))
}

/**
 * Stores what was changed in the list since it was read, and gives what went wrong, or null. Each protein keeps its id, by
 * which carts, open tickets and queued sales name it.
 */
export async function guardarProteinas(
  productId: string,
  antes: readonly Proteina[],
  ahora: readonly Proteina[],
): Promise<string | null> {
  const previas = new Map(antes.map((una) => [una.id, una]))
  const cambios = ahora.flatMap((una) => {
    const { id, price, is_active } = una
    const previa = previas.get(id)
    if (!previa) return { ...una }
    if (previa.price === price && previa.is_active === is_active) return []
    return {
      id,
      ...(previa.price !== price && { price }),
      ...(previa.is_active !== is_active && { is_active }),
    }
  })
  const quitadas = antes.map(({ id }) => id).filter((id) => !ahora.some((una) => una.id === id))
  if (cambios.length + quitadas.length === 0) return null
  const { error } = await rpcSeguro('guardar_proteinas', {
    p_product: productId,
    p_cambios: cambios,
    p_quitadas: quitadas,
  })
  return error && mensajeDeError(error)
}
