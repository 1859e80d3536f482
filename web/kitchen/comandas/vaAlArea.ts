import type { Fila } from '@/core/backend/Fila.ts'
import type { CabezaDeComanda, ComandaPantalla } from '@/kitchen/comandas/ComandaPantalla.ts'

export type ProductoCocina = Pick<
  Fila<'products'>,
  'id' | 'category_id' | 'work_area_id' | 'areas_extra' | 'no_va_a_cocina'
>

/** Where dishes are made. */
export interface Reparto {
  readonly productos: ReadonlyMap<string, ProductoCocina>
  /** The branch's areas that are switched on. */
  readonly areasActivas: ReadonlySet<string>
}

/** Whether an area makes a product. What nobody in particular makes shows everywhere, and so does what is unknown. */
export function vaAlArea(
  producto: ProductoCocina | undefined,
  area: string,
  areasActivas: ReadonlySet<string>,
): boolean {
  if (!producto) return true
  const areas = [producto.work_area_id, ...(producto.areas_extra ?? [])].filter(
    (id) => id && areasActivas.has(id),
  )
  return areas.length > 0 ? areas.includes(area) : !producto.no_va_a_cocina
}

/** Whether a dish concerns a station; those without an area see all. */
export function concierne(
  { product_id }: { readonly product_id: string | null },
  area: string | null,
  { productos, areasActivas }: Reparto,
): boolean {
  return area === null || vaAlArea(productos.get(product_id ?? ''), area, areasActivas)
}

/** What a station sees of the rounds, by the area that counts for each; null stands for all of it. */
export function filtrarPorArea(
  comandas: readonly ComandaPantalla[],
  areaDe: (comanda: CabezaDeComanda) => string | null,
  reparto: Reparto,
): readonly ComandaPantalla[] {
  return comandas.flatMap((comanda) => {
    const area = areaDe(comanda)
    const items = comanda.items.filter((item) => concierne(item, area, reparto))
    const cancelados = comanda.cancelados?.filter(({ item }) => concierne(item, area, reparto))
    if (items.length === comanda.items.length && cancelados?.length === comanda.cancelados?.length) {
      return [comanda]
    }
    const { cancelados: _, ...resto } = comanda
    const conCancelados = cancelados?.length ? { cancelados } : {}
    return items.length || cancelados?.length ? [{ ...resto, items, ...conCancelados }] : []
  })
}
