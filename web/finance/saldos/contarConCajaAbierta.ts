import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { inicioDelDia } from '@/core/fechas/inicioDelDia.ts'
import { masDias } from '@/core/fechas/masDias.ts'
import { confirmar } from '@/ui/confirmar.tsx'

/**
 * Asks before the cash of a day is counted while one of its drawers is open: what that has sold is in the count, and comes once
 * more when it closes.
 */
export async function contarConCajaAbierta(sucursal: string, fecha: string): Promise<boolean> {
  const { count } = await clienteBackend
    .from('cash_register_sessions')
    .select('id', { count: 'exact', head: true })
    .eq('branch_id', sucursal)
    .eq('status', 'open')
    .lt('opened_at', inicioDelDia(masDias(fecha, 1)).toISOString())
    .abortSignal(limiteDeEspera())
  return (
    !count ||
    confirmar({
      titulo: 'Hay una caja abierta',
      texto: 'Lo que ya vendió en efectivo contaría dos veces. Captura el saldo real con la caja cerrada.',
      accion: 'Guardar así',
      regreso: 'Esperar',
    })
  )
}
