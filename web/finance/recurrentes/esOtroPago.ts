import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { formatearDeLibros } from '@/core/dinero/formatearMoneda.ts'
import { fechaCorta, mesDe, mesSiguiente } from '@/finance/libros/fechasDeLibros.ts'
import { confirmar } from '@/ui/confirmar.tsx'

interface PagoFijo {
  readonly branch_id: string
  readonly fecha: string
  readonly monto: number
}

/** Whether a fixed cost is another one than the month's expenses of its amount: rent is often written down there. */
export async function esOtroPago({ branch_id, fecha, monto }: PagoFijo): Promise<boolean> {
  const mes = mesDe(fecha)
  const { data } = await clienteBackend
    .from('expenses')
    .select('name, expense_date')
    .eq('branch_id', branch_id)
    .eq('amount', monto)
    .gte('expense_date', mes)
    .lt('expense_date', mesSiguiente(mes))
    .or('category.is.null,category.neq.ingredients')
    .order('expense_date')
    .limit(5)
    .abortSignal(limiteDeEspera())
  if (!data?.length) return true
  return confirmar({
    titulo: '¿Es otro pago?',
    texto:
      'Ese mes ya hay un gasto por el mismo monto. Si es el mismo, elimínalo primero en Gastos: contaría dos veces.',
    lista: data.map(
      ({ name, expense_date }) => `${fechaCorta(expense_date)} · ${name} · ${formatearDeLibros(monto)}`,
    ),
    accion: 'Es otro',
    regreso: 'Es el mismo',
  })
}
