import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { ProductoPublico, ProteinaPublica } from '@/site/menu/MenuPublico.ts'

/** One line of an order by phone. */
export interface LineaLlamada {
  readonly lineId: string
  readonly product_id: string
  readonly name: string
  readonly price: number
  readonly quantity: number
  readonly notes?: string
  readonly protein_id?: string
}

/** A dish as the agent has just put it together. */
export interface PlatilloElegido {
  readonly producto: Pick<ProductoPublico, 'id' | 'name' | 'price'>
  readonly cantidad: number
  readonly nota: string
  readonly proteina: ProteinaPublica | null
}

/** Adds a dish; the same one, made the same way, joins the line that is there. */
export function agregarLineaLlamada(
  lineas: readonly LineaLlamada[],
  { producto, cantidad, nota, proteina }: PlatilloElegido,
): readonly LineaLlamada[] {
  const notes = nota.trim()
  const igual = lineas.find(
    (linea) =>
      linea.product_id === producto.id && linea.protein_id === proteina?.id && (linea.notes ?? '') === notes,
  )
  if (igual) return cambiarCantidad(lineas, igual.lineId, cantidad)
  return [
    ...lineas,
    {
      lineId: nuevoUuid(),
      product_id: producto.id,
      name: proteina ? `${producto.name} (${proteina.name})` : producto.name,
      price: Number(proteina?.price ?? producto.price),
      quantity: cantidad,
      ...(notes && { notes }),
      ...(proteina && { protein_id: proteina.id }),
    },
  ]
}

/** A line of which nothing is left goes. */
export function cambiarCantidad(
  lineas: readonly LineaLlamada[],
  lineId: string,
  cambio: number,
): readonly LineaLlamada[] {
  return lineas
    .map((linea) => (linea.lineId === lineId ? { ...linea, quantity: linea.quantity + cambio } : linea))
    .filter(({ quantity }) => quantity > 0)
}

export function subtotalLlamada(lineas: readonly LineaLlamada[]): number {
  return redondearCentavos(lineas.reduce((suma, { price, quantity }) => suma + price * quantity, 0))
}
