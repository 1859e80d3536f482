import { folioCorto } from '@/core/pedidos/folioCorto.ts'
import { tiposDePedido } from '@/core/pedidos/tiposDePedido.ts'
import { avisar } from '@/ui/avisos.tsx'

interface Ronda {
  readonly is_takeaway: boolean | null
  readonly order_type: string | null
  readonly table_number: number | null
  readonly order_number: string | null
}

/** Calls the waiter for what the kitchen has just finished. */
export function anunciarCocina(rondas: readonly Ronda[]): void {
  // Browsers refuse sounds on a page that nobody has touched yet.
  void new Audio('/sounds/sonidococina.mp3').play().catch(() => {})
  avisar.nota('Cocina terminó', { lista: lugaresDe(rondas) })
}

/** Each table and each bag once. A bag has its number with it: several stand ready on a Friday. */
export function lugaresDe(rondas: readonly Ronda[]): string[] {
  const lugares = rondas.map(({ is_takeaway, order_type, table_number, order_number }) =>
    table_number !== null && !is_takeaway
      ? `Mesa ${table_number}`
      : [tiposDePedido[order_type === 'delivery' ? 'delivery' : 'pickup'], folioCorto(order_number)]
          .filter(Boolean)
          .join(' '),
  )
  return [...new Set(lugares)]
}
