import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { confirmar } from '@/ui/confirmar.tsx'

interface PorAnotar {
  /** Null where it may be of any branch. */
  readonly sucursal: string | null
  readonly fecha: string
  readonly monto: number
  readonly categoria?: string | null | undefined
}

/**
 * Whether it is another one than what has been written down for the same amount where its own list does not show it. An expense may be
 * a fixed cost, a wage or a purchase of the warehouse already; the payment of a fixed cost, an expense.
 */
export async function esOtroGasto(
  { sucursal, fecha, monto, categoria }: PorAnotar,
  de: 'gasto' | 'pago' | 'cargo' = 'gasto',
): Promise<boolean> {
  const { data } = await rpcSeguro('mismo_monto', {
    // The schema's types know no null for an argument that has to be given.
    p_branch: sucursal as string,
    p_fecha: fecha,
    p_monto: monto,
    p_categoria: categoria ?? null,
  })
  const iguales = data?.filter(({ lugar }) => (lugar === 'Gastos') === (de === 'pago'))
  // Nobody is kept from writing an expense down by a question that could not be put.
  if (!iguales?.length) return true
  return confirmar({
    titulo: `¿Es otro ${de === 'pago' ? 'pago' : 'gasto'}?`,
    texto: [
      'Ya se anotó el mismo monto. Si es el mismo gasto, contaría dos veces.',
      de === 'cargo' && 'Marca entonces el cargo como “No es gasto”.',
    ]
      .filter(Boolean)
      .join(' '),
    lista: iguales.map(
      ({ nombre, lugar }) => `${nombre} (en ${lugar}) · ${formatearMoneda(monto, 'libros')}`,
    ),
    accion: 'Es otro',
    regreso: 'Es el mismo',
  })
}
