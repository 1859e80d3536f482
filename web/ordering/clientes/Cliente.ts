import type { Fila } from '@/core/backend/Fila.ts'

export type Direccion = Pick<
  Fila<'customer_addresses'>,
  'id' | 'address' | 'cross_streets' | 'notes' | 'is_default'
>

/** A customer of the book. Only paid orders count in the figures. */
export interface Cliente
  extends Pick<
    Fila<'customers'>,
    'id' | 'name' | 'phone' | 'email' | 'notes' | 'user_id' | 'source' | 'acepta_promos' | 'created_at'
  > {
  /** The usual one first. */
  readonly addresses: readonly Direccion[]
  readonly stats: {
    readonly totalOrders: number
    readonly totalSpent: number
    readonly lastOrderDate: string | null
  }
}
