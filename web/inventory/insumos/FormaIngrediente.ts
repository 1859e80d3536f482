import type { IngredienteSucursal, Unidad } from '@/inventory/insumos/IngredienteSucursal.ts'
import { escribirNumero, leerNumero, revisaLasCantidades, sonNumeros } from '@/ui/leerNumero.ts'

/** An ingredient as it is typed. */
export interface FormaIngrediente {
  readonly name: string
  readonly unit: Unidad
  readonly costo: string
  /** Only written for a new ingredient; later a count corrects the stock. */
  readonly stock: string
  readonly minimo: string
  /** `leerFactor` says how much it is. */
  readonly factor: string
  readonly supplier_id: string | undefined
  readonly notes: string
}

export const INGREDIENTE_NUEVO: FormaIngrediente = {
  name: '',
  unit: 'g',
  costo: '',
  stock: '0',
  minimo: '0',
  factor: '1',
  supplier_id: undefined,
  notes: '',
}

export function formaDe(ingrediente: IngredienteSucursal): FormaIngrediente {
  return {
    name: ingrediente.name,
    unit: ingrediente.unit,
    costo: escribirNumero(ingrediente.cost_per_unit ?? 0),
    stock: escribirNumero(ingrediente.current_stock),
    minimo: escribirNumero(ingrediente.min_stock_alert ?? 0),
    factor: escribirNumero(ingrediente.yield_factor),
    supplier_id: ingrediente.supplier_id ?? undefined,
    notes: ingrediente.notes ?? '',
  }
}

/** The usable share that a text says. An empty text means that nothing is lost. */
export function leerFactor(texto: string): number {
  return Math.min(1, Math.max(0.01, leerNumero(texto) || 1))
}

export function revisarIngrediente(
  { name, costo, stock, minimo, factor }: FormaIngrediente,
  branchId: string | null,
): string | null {
  if (!name.trim()) return 'El nombre del ingrediente es requerido'
  if (!branchId) return 'Selecciona una sucursal antes de gestionar inventario'
  return sonNumeros(costo, stock, minimo, factor) ? null : revisaLasCantidades()
}
