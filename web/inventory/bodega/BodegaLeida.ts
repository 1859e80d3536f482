import type { Fila } from '@/core/backend/Fila.ts'
import type { Compra } from '@/inventory/compras/Compra.ts'
import type { Traspaso } from '@/inventory/traspasos/Traspaso.ts'

export type InsumoBodega = Pick<Fila<'ingredients'>, 'id' | 'name' | 'unit'> &
  Partial<Pick<Fila<'ingredients'>, 'cost_per_unit'>>

/** Quantities in the ingredient's own unit, costs per one such unit. */
export type ExistenciaBodega = Pick<
  Fila<'bodega_stock'>,
  'ingredient_id' | 'cantidad' | 'costo_promedio' | 'minimo'
>

export type MovimientoBodega = Pick<
  Fila<'bodega_movimientos'>,
  'id' | 'ingredient_id' | 'tipo' | 'cantidad' | 'existencia_despues' | 'notas' | 'created_at'
> & { readonly ingredient: Pick<InsumoBodega, 'name' | 'unit'> | null }

export interface BodegaLeida {
  /** The warehouse's id; null where the restaurant has no warehouse. */
  readonly id: string | null
  /** Sorted by name. */
  readonly insumos: readonly InsumoBodega[]
  readonly proveedores: readonly Pick<Fila<'suppliers'>, 'id' | 'name'>[]
  readonly existencias: readonly ExistenciaBodega[]
  /** Purchases, transfers and movements hold only the latest, the newest first. */
  readonly compras: readonly Compra[]
  readonly traspasos: readonly Traspaso[]
  readonly movimientos: readonly MovimientoBodega[]
}

export const etiquetasMovimientoBodega: Readonly<Record<string, string>> = {
  compra: 'Entrada',
  traspaso: 'Envío',
  cancelacion: 'Envío cancelado',
  ajuste: 'Conteo',
  merma: 'Merma',
}

export function estaBaja({ cantidad, minimo }: Pick<ExistenciaBodega, 'cantidad' | 'minimo'>): boolean {
  return minimo > 0 && cantidad <= minimo
}

export interface RenglonExistencia extends ExistenciaBodega {
  readonly nombre: string
  readonly unidad: string
}

/** What there is to see: what the warehouse holds, and what it should hold. */
export function existenciasVisibles(
  existencias: readonly ExistenciaBodega[],
  insumos: readonly InsumoBodega[],
): RenglonExistencia[] {
  const porId = new Map(insumos.map((insumo) => [insumo.id, insumo]))
  return existencias
    .filter(({ cantidad, minimo }) => cantidad > 0 || minimo > 0)
    .map((existencia) => {
      const insumo = porId.get(existencia.ingredient_id)
      return { ...existencia, nombre: insumo?.name ?? '', unidad: insumo?.unit ?? 'pza' }
    })
    .sort((una, otra) => una.nombre.localeCompare(otra.nombre, 'es'))
}

export function valorDeInventario(existencias: readonly ExistenciaBodega[]): number {
  return existencias.reduce((suma, { cantidad, costo_promedio }) => suma + cantidad * costo_promedio, 0)
}
