import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'

/** One line of the cart, stored as it is. */
export interface CartLine {
  readonly lineId: string
  /** The dish. */
  readonly id: string
  /** With its protein: "Taco (Pastor)". */
  readonly name: string
  readonly price: number
  readonly image_url: string | null
  readonly quantity: number
  readonly notes?: string
  readonly protein_id?: string
  readonly protein_name?: string
  /** What the buyer of a tray or combo has chosen, one entry for each unit. */
  readonly armado?: readonly { readonly product_id: string; readonly protein_id?: string }[]
  readonly armado_texto?: string
}

export interface Agregado {
  readonly product: Pick<CartLine, 'id' | 'name' | 'price' | 'image_url'>
  readonly quantity: number
  readonly notes: string
  readonly protein?: { readonly id: string; readonly name: string; readonly price: number } | undefined
  readonly armado?: { readonly eleccion: NonNullable<CartLine['armado']>; readonly texto: string } | undefined
}

export function precioUnitario({ product, protein }: Agregado): number {
  return Number((protein ?? product).price)
}

/** Units of the same dish with the same wishes join one line, at the price that it has. */
export function agregarAlCarrito(lineas: readonly CartLine[], agregado: Agregado): readonly CartLine[] {
  const { product, quantity, protein, armado } = agregado
  const notes = agregado.notes.trim()
  const igual = lineas.find(
    (linea) =>
      linea.id === product.id &&
      (linea.notes ?? '') === notes &&
      (linea.protein_id ?? '') === (protein?.id ?? '') &&
      (linea.armado_texto ?? '') === (armado?.texto ?? ''),
  )
  if (igual) return cambiarCantidad(lineas, igual.lineId, igual.quantity + quantity)
  const nueva: CartLine = {
    lineId: nuevoUuid(),
    id: product.id,
    name: protein ? `${product.name} (${protein.name})` : product.name,
    price: precioUnitario(agregado),
    image_url: product.image_url,
    quantity,
    ...(notes && { notes }),
    ...(protein && { protein_id: protein.id, protein_name: protein.name }),
    ...(armado && { armado: armado.eleccion, armado_texto: armado.texto }),
  }
  return [...lineas, nueva]
}

/** Nothing is left of a line without units. */
export function cambiarCantidad(
  lineas: readonly CartLine[],
  lineId: string,
  quantity: number,
): readonly CartLine[] {
  return lineas.flatMap((linea) => {
    if (linea.lineId !== lineId) return [linea]
    return quantity > 0 ? [{ ...linea, quantity }] : []
  })
}

/** A dish as it is ordered, by which it is found in the cart again. */
export interface PlatilloPedido {
  readonly product_id: string
  readonly quantity: number
  readonly notes: string | null
  readonly protein_id: string | null
  readonly armado: CartLine['armado'] | null
}

export function comoPlatilloPedido({ id, quantity, notes, protein_id, armado }: CartLine): PlatilloPedido {
  return {
    product_id: id,
    quantity,
    notes: notes ?? null,
    protein_id: protein_id ?? null,
    armado: armado ?? null,
  }
}

/** What is left of a cart once these dishes are ordered: somebody may have added others meanwhile. */
export function sinLoPedido(
  lineas: readonly CartLine[],
  pedidos: readonly PlatilloPedido[],
): readonly CartLine[] {
  const clave = (platillo: PlatilloPedido) => JSON.stringify({ ...platillo, quantity: 0 })
  const porQuitar = new Map<string, number>()
  for (const pedido of pedidos) {
    porQuitar.set(clave(pedido), (porQuitar.get(clave(pedido)) ?? 0) + pedido.quantity)
  }
  return lineas.flatMap((linea) => {
    const suya = clave(comoPlatilloPedido(linea))
    const quitadas = Math.min(linea.quantity, porQuitar.get(suya) ?? 0)
    porQuitar.set(suya, (porQuitar.get(suya) ?? 0) - quitadas)
    return linea.quantity > quitadas ? [{ ...linea, quantity: linea.quantity - quitadas }] : []
  })
}

export function contarUnidades(lineas: readonly CartLine[]): number {
  return lineas.reduce((suma, { quantity }) => suma + quantity, 0)
}

export function subtotalDe(lineas: readonly CartLine[]): number {
  return redondearCentavos(lineas.reduce((suma, { price, quantity }) => suma + price * quantity, 0))
}

/** How long another note for the kitchen may be, which prints them all. The backend counts the same. */
export function letrasParaNota(lineas: readonly CartLine[]): number {
  const quedan = lineas.reduce((letras, { notes = '' }) => letras + 100 - notes.length, 1000)
  return Math.max(0, Math.min(1000, quedan))
}

/** What a browser kept, which may be of an older version or no cart at all. */
export function leerLineas(texto: string | null): readonly CartLine[] {
  try {
    const leido: unknown = JSON.parse(texto ?? '[]')
    return Array.isArray(leido)
      ? leido.filter(esLinea).map((linea) => ({ ...linea, lineId: linea.lineId || nuevoUuid() }))
      : []
  } catch {
    return []
  }
}

function esLinea(valor: unknown): valor is CartLine {
  const { id, name, price, quantity } = (valor ?? {}) as Partial<CartLine>
  return (
    typeof id === 'string' &&
    typeof name === 'string' &&
    Number.isFinite(price) &&
    Number.isFinite(quantity) &&
    Number(quantity) > 0
  )
}
