import { clienteBackend } from '@/core/backend/clienteBackend.ts'

/** By name, because that is what an order keeps of its promotion. */
export type PromocionesPrecioFijo = ReadonlyMap<
  string,
  { readonly price: number; readonly ids: ReadonlySet<string> }
>

export async function leerPromocionesPrecioFijo(): Promise<PromocionesPrecioFijo> {
  const { data } = await clienteBackend
    .from('promotions')
    .select('name, price, product_promotions(product_id)')
    .eq('is_active', true)
    .eq('promotion_type', 'fixed_price')
    .order('created_at')
    .order('id')
    .throwOnError()
  return new Map(
    data.map(({ name, price, product_promotions }) => [
      name,
      { price, ids: new Set(product_promotions.map(({ product_id }) => product_id)) },
    ]),
  )
}
