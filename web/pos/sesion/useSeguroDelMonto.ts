import { useQuery } from '@tanstack/react-query'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { seParece } from '@/core/dinero/seParece.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { confirmar } from '@/ui/confirmar.tsx'

interface LoUsual {
  readonly fondo: number | null
  readonly conteo: number | null
  readonly retiro: number | null
}

const PREGUNTAS: Readonly<Record<keyof LoUsual, readonly [pregunta: string, accion: string]>> = {
  fondo: ['¿Abrir con', 'Abrir así'],
  conteo: ['¿Contaste', 'Cerrar así'],
  retiro: ['¿Retirar', 'Retirar'],
}

/**
 * Whether an amount of the drawer is meant. It is written for good by one press, so one with a digit too many is asked about:
 * beside the cashier's own last ones, which he knows, and never beside what the drawer should hold.
 */
export function useSeguroDelMonto(cajero?: string): (que: keyof LoUsual, monto: number) => Promise<boolean> {
  const { user } = useAuth()
  const { currentBranchId } = useBranch()
  const userId = cajero ?? user?.id ?? ''
  const { data: usual } = useQuery({
    queryKey: ['caja-usual', userId, currentBranchId],
    enabled: userId !== '' && currentBranchId !== null,
    queryFn: () => leerLoUsual(userId, currentBranchId ?? ''),
  })
  return async (que, monto) => {
    const antes = usual?.[que]
    // Small withdrawals are as usual as large ones.
    if (!antes || seParece(monto, antes) || (que === 'retiro' && monto < antes)) return true
    const [pregunta, accion] = PREGUNTAS[que]
    return confirmar({
      titulo: `${pregunta} ${formatearImporte(monto)}?`,
      texto: `Lo usual son ${formatearImporte(antes)}. Revisa que no sobre ni falte una cifra.`,
      accion,
      regreso: 'Corregir',
    })
  }
}

async function leerLoUsual(userId: string, branchId: string): Promise<LoUsual> {
  const { data } = await clienteBackend
    .from('cash_register_sessions')
    .select('opening_balance, actual_cash, retiros:cash_withdrawals(amount)')
    .eq('user_id', userId)
    .eq('branch_id', branchId)
    .eq('status', 'closed')
    .order('closed_at', { ascending: false })
    .limit(5)
    .throwOnError()
  return {
    fondo: data[0]?.opening_balance ?? null,
    conteo: data[0]?.actual_cash ?? null,
    retiro: Math.max(0, ...data.flatMap(({ retiros }) => retiros.map(({ amount }) => amount))),
  }
}
