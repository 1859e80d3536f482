import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { traerTodo, traerTodoPorIds } from '@/core/backend/traerTodo.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { leerContactos } from '@/core/sesion/leerContactos.ts'

interface VentasFueraDelCorte {
  readonly cuantas: number
  readonly total: number
}

export type SesionDeCaja = Awaited<ReturnType<typeof leerSesiones>>[number]

/** The cash sessions that were opened in a branch between these moments, the latest first. */
export async function leerSesiones(branchId: string, desde: string, hasta: string) {
  const sesiones = await traerTodo(() =>
    clienteBackend
      .from('cash_register_sessions')
      .select(
        `id, user_id, status, opened_at, closed_at, opening_balance, expected_cash, actual_cash, card_total,
         other_total, discrepancy, notes, retiros:cash_withdrawals(id, amount, reason, created_at)`,
      )
      .eq('branch_id', branchId)
      .gte('opened_at', desde)
      .lte('opened_at', hasta)
      .order('opened_at', { ascending: false })
      .order('id')
      .order('created_at', { referencedTable: 'cash_withdrawals' }),
  )
  const [contactos, perfiles, eliminadas, sinCajero] = await Promise.all([
    leerContactos(),
    traerTodoPorIds([...new Set(sesiones.map(({ user_id }) => user_id))], (ids) =>
      clienteBackend.from('profiles').select('user_id, full_name').in('user_id', ids).order('user_id'),
    ),
    traerTodoPorIds(
      sesiones.map(({ id }) => id),
      (ids) =>
        clienteBackend
          .from('deleted_sales_audit')
          .select('caja_cerrada, total')
          .in('caja_cerrada', ids)
          .order('id'),
    ),
    leerSinCajero(
      branchId,
      sesiones.some(({ status }) => status === 'open'),
    ),
  ])
  const porPersona = new Map(perfiles.map((perfil) => [perfil.user_id, perfil]))
  return sesiones.map((sesion) => {
    const suyas = eliminadas.filter(({ caja_cerrada }) => caja_cerrada === sesion.id)
    const fuera: VentasFueraDelCorte = {
      cuantas: suyas.length,
      total: suyas.reduce((suma, { total }) => suma + total, 0),
    }
    return {
      ...sesion,
      nombre: porPersona.get(sesion.user_id)?.full_name || 'Usuario',
      correo: contactos.get(sesion.user_id)?.email ?? null,
      /** Sales that were deleted after the closing, whose figures go on counting them. */
      eliminadas: fuera,
      /** Whoever opened it can close it no more. */
      sinCajero: sinCajero.includes(sesion.id),
    }
  })
}

async function leerSinCajero(p_branch: string, hayAbiertas: boolean): Promise<readonly string[]> {
  if (!hayAbiertas) return []
  const { data } = await clienteBackend.rpc('cajas_sin_cajero', { p_branch }).throwOnError()
  return data.map(({ id }) => id)
}

/** What the closings of a period come to; sessions that are still open have no figures yet. */
export function sumarSesiones(sesiones: readonly SesionDeCaja[]) {
  const cerradas = sesiones.filter(({ status }) => status === 'closed')
  const sumar = (cuanto: (sesion: SesionDeCaja) => number | null) =>
    redondearCentavos(cerradas.reduce((suma, sesion) => suma + (cuanto(sesion) ?? 0), 0))
  return {
    sesiones: cerradas.length,
    efectivo: sumar(ventaEnEfectivo),
    tarjeta: sumar(ventaConTarjeta),
    diferencias: sumar(({ discrepancy }) => discrepancy),
    conDiferencia: cerradas.filter(({ discrepancy }) => discrepancy).length,
    eliminadas: sumar(({ eliminadas }) => eliminadas.cuantas),
    totalEliminado: sumar(({ eliminadas }) => eliminadas.total),
  }
}

/** What was sold by each way to pay. Null as long as the session is open: nobody has added it up yet. */
export function ventaEnEfectivo({
  status,
  expected_cash,
  opening_balance,
  retiros,
}: Pick<SesionDeCaja, 'status' | 'expected_cash' | 'opening_balance' | 'retiros'>): number | null {
  if (status === 'open') return null
  // What was taken out of the drawer had been sold before.
  return redondearCentavos((expected_cash ?? 0) - opening_balance + sumarRetiros(retiros))
}

export const sumarRetiros = (retiros: SesionDeCaja['retiros']): number =>
  redondearCentavos(retiros.reduce((suma, { amount }) => suma + amount, 0))

export function ventaConTarjeta({ status, card_total }: SesionDeCaja): number | null {
  return status === 'open' ? null : (card_total ?? 0)
}
