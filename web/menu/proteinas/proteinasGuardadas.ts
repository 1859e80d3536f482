import { clienteBackend } from '@/core/backend/clienteBackend.ts'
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
    .abortSignal(limiteDeEspera(true))
    .throwOnError()
  return data.map((proteina) => ({ ...proteina, price: Number(proteina.price) }))
}

/**
 * Makes the stored proteins those of the list, in its order; gives what went wrong, or null. Each keeps its id, by which
 * carts, open tickets and queued sales name it.
 */
export async function reemplazarProteinas(
  productId: string,
  proteinas: readonly Proteina[],
): Promise<string | null> {
  const tabla = clienteBackend.from('product_proteins')
  try {
    if (proteinas.length > 0) {
      await tabla
        .upsert(
          proteinas.map((proteina, lugar) => ({
            ...proteina,
            product_id: productId,
            sort_order: lugar + 1,
          })),
        )
        .abortSignal(limiteDeEspera(true))
        .throwOnError()
    }
    const suyas = tabla.delete().eq('product_id', productId)
    const quedan = proteinas.map(({ id }) => id).join(',')
    await (quedan ? suyas.not('id', 'in', `(${quedan})`) : suyas)
      .abortSignal(limiteDeEspera(true))
      .throwOnError()
    return null
  } catch (causa) {
    return mensajeDeError(causa)
  }
}
