import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import type { PiezaArmada } from '@/menu/armado/Armado.ts'
import type { ProductoCatalogo, Proteina } from '@/pos/catalogo/ProductoCatalogo.ts'

/** A line of the round that the waiter is composing. */
export interface LineaComanda {
  readonly id: string
  readonly product: ProductoCatalogo
  readonly quantity: number
  /** For the kitchen. */
  readonly notes: string
  readonly protein: Proteina | null
  readonly promocion: PromocionDeLinea | null
  /** What was chosen for a tray or combo; its words are in the notes. */
  readonly armado?: readonly PiezaArmada[]
}

/** The promotion of which the line is a part, and what it carries of its price. */
interface PromocionDeLinea {
  readonly id: string
  readonly nombre: string
  /** Shared by the lines of one applied promotion, which are ordered together or not at all. */
  readonly grupo: string
  readonly precio: number
  readonly gratis: boolean
}

export function precioUnitarioLinea({ promocion, protein, product }: LineaComanda): number {
  return promocion ? promocion.precio : Number(protein?.price ?? product.price)
}

export function montoLinea(linea: LineaComanda): number {
  return precioUnitarioLinea(linea) * linea.quantity
}

export function totalRonda(lineas: readonly LineaComanda[]): number {
  return redondearCentavos(lineas.reduce((suma, linea) => suma + montoLinea(linea), 0))
}

export function piezasRonda(lineas: readonly LineaComanda[]): number {
  return lineas.reduce((suma, { quantity }) => suma + quantity, 0)
}
