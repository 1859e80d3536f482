import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo } from '@/core/backend/traerTodo.ts'

interface PagoReal {
  readonly id: string
  readonly fecha: string
  readonly monto: number
  /** What or whom it paid, in the words of that day. */
  readonly concepto: string
}

/** What was really paid to the staff since a date, newest first. */
export async function leerPagosNomina(branchId: string, desde: string): Promise<PagoReal[]> {
  const pagos = await traerTodo(() =>
    clienteBackend
      .from('pagos_nomina')
      .select('id, fecha, monto, empleado')
      .eq('branch_id', branchId)
      .gte('fecha', desde)
      .order('fecha', { ascending: false })
      .order('created_at', { ascending: false })
      .order('id'),
  )
  return pagos.map(({ empleado, ...pago }) => ({ ...pago, concepto: empleado }))
}

/** What was really paid of the fixed costs since a date, newest first. */
export const leerPagosFijos = (branchId: string, desde: string): Promise<PagoReal[]> =>
  traerTodo(() =>
    clienteBackend
      .from('pagos_fijos')
      .select('id, fecha, monto, concepto')
      .eq('branch_id', branchId)
      .gte('fecha', desde)
      .order('fecha', { ascending: false })
      .order('created_at', { ascending: false })
      .order('id'),
  )
