import type { PedidoDelCliente } from '@/ordering/seguimiento/PedidoDelCliente.ts'
import type { Agregado } from '@/site/carrito/Carrito.ts'

/** What the dishes of an old order are today. */
export interface PlatillosDeHoy {
  readonly platillos: ReadonlyMap<string, Pick<Agregado['product'], 'name' | 'image_url' | 'price'>>
  /** The proteins that each dish is sold with now. */
  readonly proteinas: ReadonlyMap<string, readonly NonNullable<Agregado['protein']>[]>
  /** Dishes that the buyer puts together himself. */
  readonly armados: ReadonlySet<string>
}

/** What the kitchen has read of the promotion, before the guest's own note. */
const DE_PROMOCION = /^Promoción: [^|]*(\| )?/

type ParaElCarrito = Pick<Agregado, 'product' | 'quantity' | 'notes' | 'protein'>

interface PedidoRepetido {
  readonly agregados: readonly ParaElCarrito[]
  /** How many dishes have to be chosen anew, since their protein is not sold any more. */
  readonly sinProteina: number
  readonly porArmar: number
}

/** What of an old order goes back into the cart, at today's menu. */
export function volverAPedir(
  { order_items }: Pick<PedidoDelCliente, 'order_items'>,
  { platillos, proteinas, armados }: PlatillosDeHoy,
): PedidoRepetido {
  const agregados: ParaElCarrito[] = []
  let sinProteina = 0
  let porArmar = 0
  for (const { product_id: id, product_name, quantity, unit_price, notes } of order_items) {
    if (!id) continue
    if (armados.has(id)) {
      porArmar++
      continue
    }
    const suyas = proteinas.get(id) ?? []
    const protein = suyas.find(({ name }) => product_name.endsWith(`(${name})`))
    if (suyas.length > 0 && !protein) {
      sinProteina++
      continue
    }
    agregados.push({
      product: {
        id,
        // It was sold under that of its promotion, too, which it does not come with again.
        name: platillos.get(id)?.name ?? product_name,
        price: protein?.price ?? platillos.get(id)?.price ?? Number(unit_price),
        image_url: platillos.get(id)?.image_url ?? null,
      },
      quantity,
      notes: notes?.replace(DE_PROMOCION, '') ?? '',
      protein,
    })
  }
  return { agregados, sinProteina, porArmar }
}
