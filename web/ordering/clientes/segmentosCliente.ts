import type { Cliente } from '@/ordering/clientes/Cliente.ts'

const DIA_MS = 86_400_000

/** Whole days since an order; null for a customer without one. */
export function diasDesdeUltimoPedido(fecha: string | null | undefined, ahora: number): number | null {
  return fecha ? Math.floor((ahora - Date.parse(fecha)) / DIA_MS) : null
}

/** How lately customers came. The groups overlap, and whoever came in the last two weeks is in none by days. */
export const SEGMENTOS_CLIENTE = [
  { id: 'todos', etiqueta: 'Todos' },
  { id: 'nunca', etiqueta: 'Nunca han pedido' },
  { id: 'uno', etiqueta: 'Solo 1 pedido' },
  { id: 'd15_45', etiqueta: 'Sin venir 15-45 días' },
  { id: 'd46_90', etiqueta: 'Sin venir 46-90 días' },
  { id: 'd90', etiqueta: 'Sin venir +90 días' },
] as const
export type SegmentoCliente = (typeof SEGMENTOS_CLIENTE)[number]['id']

export function segmentoCliente({ stats }: Cliente, segmento: SegmentoCliente, ahora: number): boolean {
  const dias = diasDesdeUltimoPedido(stats.lastOrderDate, ahora)
  const entre = (desde: number, hasta: number) => dias !== null && dias >= desde && dias <= hasta
  switch (segmento) {
    case 'todos':
      return true
    case 'nunca':
      return stats.totalOrders === 0
    case 'uno':
      return stats.totalOrders === 1
    case 'd15_45':
      return entre(15, 45)
    case 'd46_90':
      return entre(46, 90)
    case 'd90':
      return entre(91, Number.POSITIVE_INFINITY)
  }
}
