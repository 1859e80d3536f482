import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { filtroPedidosDeSesion } from '@/pos/cobro/cobroCaja.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

/** What was collected in a session, tips included, and what should be in the drawer. */
export interface ResumenVentas {
  readonly cashTotal: number
  readonly cardTotal: number
  readonly webTotal: number
  readonly otherTotal: number
  /** What of it all are tips. */
  readonly tips: number
  readonly withdrawals: number
  readonly ordersCount: number
  /** Float and cash takings less the withdrawals. */
  readonly expectedCash: number
}

const TOTALES: Readonly<Record<string, 'cashTotal' | 'cardTotal' | 'webTotal'>> = {
  efectivo: 'cashTotal',
  tarjeta: 'cardTotal',
  tarjeta_web: 'webTotal',
}

interface SesionPorSumar {
  readonly sessionId: string
  readonly openedAt: string
  readonly openingBalance: number
  readonly branchId: string | null
}

/**
 * Adds up a session. It throws when the backend does not answer: half a sum would send a cashier home with a shortfall.
 */
export async function resumenVentasSesion(sesion: SesionPorSumar): Promise<ResumenVentas> {
  const limite = limiteDeEspera()
  const consulta = clienteBackend
    .from('pagos_de_pedidos')
    .select('order_id, metodo, cobrado, propina')
    .or(filtroPedidosDeSesion(sesion.sessionId, sesion.openedAt))
    .abortSignal(limite)
  const [pagos, retiros] = await Promise.all([
    (sesion.branchId ? consulta.eq('branch_id', sesion.branchId) : consulta).throwOnError(),
    clienteBackend
      .from('cash_withdrawals')
      .select('amount')
      .eq('session_id', sesion.sessionId)
      .abortSignal(limite)
      .throwOnError(),
  ])
  const totales = { cashTotal: 0, cardTotal: 0, webTotal: 0, otherTotal: 0 }
  for (const { metodo, cobrado } of pagos.data) {
    const total = TOTALES[metodo] ?? 'otherTotal'
    totales[total] = redondearCentavos(totales[total] + (cobrado ?? 0))
  }
  const withdrawals = redondearCentavos(
    retiros.data.reduce((suma, { amount }) => suma + (Number(amount) || 0), 0),
  )
  return {
    ...totales,
    tips: redondearCentavos(pagos.data.reduce((suma, { propina }) => suma + (propina ?? 0), 0)),
    withdrawals,
    ordersCount: new Set(pagos.data.map(({ order_id }) => order_id)).size,
    expectedCash: redondearCentavos(sesion.openingBalance + totales.cashTotal - withdrawals),
  }
}

export function porSumar(sesion: SesionCaja, branchId: string | null): SesionPorSumar {
  return {
    sessionId: sesion.id,
    openedAt: sesion.opened_at,
    openingBalance: Number(sesion.opening_balance),
    branchId: sesion.branch_id ?? branchId,
  }
}
