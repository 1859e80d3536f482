import { tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import { avisar } from '@/ui/avisos.tsx'

interface Ronda {
  readonly is_takeaway: boolean | null
  readonly order_type: string | null
  readonly table_number: number | null
}

/** Calls the waiter for what the kitchen has just finished. */
export function anunciarCocina(rondas: readonly Ronda[]): void {
  // Browsers refuse sounds on a page that nobody has touched yet.
  void new Audio('/sounds/sonidococina.mp3').play().catch(() => {})
  avisar.nota('Cocina terminó', { lista: lugaresDe(rondas) })
}

/** Each table once; what somebody fetches is one place, and what a driver takes another. */
export function lugaresDe(rondas: readonly Ronda[]): string[] {
  const lugares = rondas.map(({ is_takeaway, order_type, table_number }) =>
    table_number !== null && !is_takeaway
      ? `Mesa ${table_number}`
      : tiposDePedido[order_type === 'delivery' ? 'delivery' : 'pickup'],
  )
  return [...new Set(lugares)]
}
