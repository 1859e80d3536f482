import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { formatearDeLibros } from '@/core/dinero/formatearMoneda.ts'
import { confirmar } from '@/ui/confirmar.tsx'

/**
 * Whether an expense is another one than those of its day with the same amount: the manager and the owner may write down the
 * same bill, each with a name of his own.
 */
export async function esOtroGasto(branchId: string, fecha: string, monto: number): Promise<boolean> {
  const { data } = await clienteBackend
    .from('expenses')
    .select('name, supplier')
    .eq('branch_id', branchId)
    .eq('expense_date', fecha)
    .eq('amount', monto)
    .order('created_at')
    .limit(5)
    .abortSignal(limiteDeEspera())
  // Nobody is kept from writing an expense down by a question that could not be put.
  if (!data?.length) return true
  return confirmar({
    titulo: '¿Es otro gasto?',
    texto: 'Ese día ya se anotó el mismo monto. Si es el mismo gasto, contaría dos veces.',
    lista: data.map(({ name, supplier }) =>
      [name, supplier !== name && supplier, formatearDeLibros(monto)].filter(Boolean).join(' · '),
    ),
    accion: 'Es otro',
    regreso: 'Es el mismo',
  })
}
