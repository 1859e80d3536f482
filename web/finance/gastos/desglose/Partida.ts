import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import type { Fila } from '@/core/backend/Fila.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'

/** A line of an expense's receipt. */
export type Partida = Pick<
  Fila<'expense_items'>,
  | 'id'
  | 'line_no'
  | 'description'
  | 'quantity'
  | 'unit'
  | 'amount'
  | 'status'
  | 'suggestion'
  | 'ingredient_id'
  | 'stock_quantity'
>

export type Insumo = Pick<Fila<'ingredients'>, 'id' | 'name' | 'unit'>

/** What the backend thinks a line is; any of it may be missing. */
export interface Sugerencia {
  readonly ingrediente?: string
  readonly nombre_sugerido?: string
  readonly unidad_sugerida?: string
  readonly cantidad_inventario?: number
  readonly nota?: string
}

export const leerPartidas = (gastoId: string): Promise<Partida[]> =>
  traerTodo(() =>
    clienteBackend
      .from('expense_items')
      .select(
        'id, line_no, description, quantity, unit, amount, status, suggestion, ingredient_id, stock_quantity',
      )
      .eq('expense_id', gastoId)
      .order('line_no')
      .order('id'),
  )

export const leerInsumos = (): Promise<Insumo[]> =>
  traerTodo(() =>
    clienteBackend
      .from('ingredients')
      .select('id, name, unit')
      .eq('company_id', idEmpresaActual() ?? '')
      .order('name')
      .order('id'),
  )

/** "12 KG · $264.00", as far as the receipt says it. */
export const medidaDePartida = ({ quantity, unit, amount }: Partida): string =>
  [
    quantity !== null && [quantity, unit].filter(Boolean).join(' '),
    amount !== null && formatearMoneda(amount, 'libros'),
  ]
    .filter(Boolean)
    .join(' · ')
