import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { formatearDeLibros } from '@/core/dinero/formatearMoneda.ts'
import { leerNombres } from '@/core/sucursal/leerNombres.ts'
import { mesDe, mesSiguiente } from '@/finance/libros/fechasDeLibros.ts'
import { confirmar } from '@/ui/confirmar.tsx'

interface PorAnotar {
  readonly fecha: string
  readonly monto: number
  readonly categoria?: string | null | undefined
}

/**
 * Whether an expense is another one than those of its day with the same amount, and than what is paid as a wage or a fixed cost:
 * the manager and the owner may write down the same bill, each with a name of his own. Without a branch those of all count.
 * `consejo` says what to do with the same one.
 */
export async function esOtroGasto(branchId: string | null, gasto: PorAnotar, consejo = ''): Promise<boolean> {
  const [delDia, recurrentes] = await Promise.all([
    leerDelDia(branchId, gasto),
    // Vegetables are bought for all kinds of amounts.
    gasto.categoria === 'ingredients' ? [] : leerRecurrentes(branchId, gasto),
  ])
  // Nobody is kept from writing an expense down by a question that could not be put.
  if (delDia.length + recurrentes.length === 0) return true
  return confirmar({
    titulo: '¿Es otro gasto?',
    texto: `Ya se anotó el mismo monto. Si es el mismo gasto, contaría dos veces. ${consejo}`.trim(),
    lista: [...delDia, ...recurrentes].map((uno) => `${uno} · ${formatearDeLibros(gasto.monto)}`),
    accion: 'Es otro',
    regreso: 'Es el mismo',
  })
}

const enSucursal = (branchId: string | null) => (branchId ? { branch_id: branchId } : {})

async function leerDelDia(branchId: string | null, { fecha, monto }: PorAnotar): Promise<string[]> {
  const { data } = await clienteBackend
    .from('expenses')
    .select('name, supplier')
    .match(enSucursal(branchId))
    .eq('expense_date', fecha)
    .eq('amount', monto)
    .order('created_at')
    .limit(5)
    .abortSignal(limiteDeEspera())
  return (data ?? []).map(({ name, supplier }) =>
    [name, supplier !== name && supplier].filter(Boolean).join(' · '),
  )
}

/** Wages and fixed costs of this amount. Whoever runs a shift reads none. */
async function leerRecurrentes(branchId: string | null, { fecha, monto }: PorAnotar): Promise<string[]> {
  const mes = mesDe(fecha)
  const [fijos, pagados, sueldos] = await Promise.all([
    clienteBackend
      .from('fixed_expenses')
      .select('name')
      .match(enSucursal(branchId))
      .eq('amount', monto)
      .eq('is_active', true)
      .abortSignal(limiteDeEspera()),
    // Of what is another amount each month, like electricity.
    clienteBackend
      .from('pagos_fijos')
      .select('concepto')
      .match(enSucursal(branchId))
      .eq('monto', monto)
      .gte('fecha', mes)
      .lt('fecha', mesSiguiente(mes))
      .abortSignal(limiteDeEspera()),
    clienteBackend
      .from('payroll')
      .select('user_id')
      .match(enSucursal(branchId))
      .eq('salary', monto)
      .eq('is_active', true)
      .abortSignal(limiteDeEspera()),
  ])
  const personas = (sueldos.data ?? []).map(({ user_id }) => user_id)
  const nombres = await leerNombres(personas).catch(() => new Map<string, string>())
  const deGastosFijos = [
    ...(fijos.data ?? []).map(({ name }) => name),
    ...(pagados.data ?? []).map(({ concepto }) => concepto),
  ]
  return [
    ...[...new Set(deGastosFijos)].map((nombre) => `${nombre} (se paga en Gastos Fijos)`),
    ...personas.map((persona) => `${nombres.get(persona) ?? 'Un sueldo'} (se paga en Nóminas)`),
  ]
}
