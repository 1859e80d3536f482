import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { limiteDeEspera, PACIENCIA_LARGA_MS } from '@/core/conexion/limiteDeEspera.ts'
import { palabrasDelError } from '@/core/conexion/palabrasDelError.ts'
import { redondearCentavos } from '@/core/dinero/redondearCentavos.ts'
import { traePista } from '@/pos/cola/pistaDeRechazo.ts'
import { type CuentasPorCerrar, leerCuentasPorCerrar } from '@/pos/sesion/cuentasPorCerrar.ts'
import { porSumar, type ResumenVentas, resumenVentasSesion } from '@/pos/sesion/resumenVentasSesion.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

interface DatosCierre {
  readonly sesion: SesionCaja
  readonly branchId: string | null
  readonly contado: number
  readonly notas: string
  /** Whether staff meals and courtesies were registered today, or there were none. */
  readonly huboConsumo: boolean
  /** The cashier has read that there were cash sales and still counts nothing. */
  readonly sinEfectivoConfirmado: boolean
}

export type Cierre =
  | { readonly tipo: 'cerrada'; readonly diferencia: number; readonly resumen: ResumenVentas }
  | { readonly tipo: 'cuentasAbiertas'; readonly cuentas: CuentasPorCerrar }
  /** There were cash sales, and nothing was counted. */
  | { readonly tipo: 'sinEfectivo' }
  | { readonly tipo: 'rechazada'; readonly mensaje: string }

/** Ends the shift with what was counted. Until the last step succeeds, nothing about the session changes. */
export async function cerrarCaja(datos: DatosCierre): Promise<Cierre> {
  const { sesion, contado, notas } = datos
  const branchId = sesion.branch_id ?? datos.branchId
  try {
    // Another terminal may have opened an account since the dialog was shown.
    const cuentas = await leerCuentasPorCerrar(branchId, sesion.user_id)
    if (cuentas.pedidos > 0) return { tipo: 'cuentasAbiertas', cuentas }

    const resumen = await resumenVentasSesion(porSumar(sesion, branchId))
    if (contado === 0 && resumen.cashTotal > 0) {
      if (!datos.sinEfectivoConfirmado) return { tipo: 'sinEfectivo' }
      if (!notas.trim()) {
        return { tipo: 'rechazada', mensaje: 'Escribe en Notas por qué no hay efectivo en la caja' }
      }
    }
    const { error } = await rpcSeguro('declarar_cierre', {
      p_branch: branchId ?? '',
      p_session: sesion.id,
      p_hubo: datos.huboConsumo,
    })
    if (esErrorTransitorio(error)) throw error
    if (error && !traePista(error, 'cierre_declarado')) {
      return { tipo: 'rechazada', mensaje: palabrasDelError(error, 'Error al cerrar la caja') }
    }
    return { tipo: 'cerrada', diferencia: await guardarCierre(sesion, resumen, contado, notas), resumen }
  } catch (causa) {
    console.error('Error closing register:', causa)
    const mensaje =
      causa instanceof CierreSinRespuesta
        ? 'No hubo respuesta: al volver el internet, revisa si la caja quedó cerrada.'
        : 'Error al cerrar la caja'
    return { tipo: 'rechazada', mensaje }
  }
}

/** Nobody knows whether the session is closed. */
class CierreSinRespuesta extends Error {}

/** Closes the session and gives the difference. Of two devices that close at once, only one finds the session open. */
async function guardarCierre(
  sesion: SesionCaja,
  resumen: ResumenVentas,
  contado: number,
  notas: string,
): Promise<number> {
  const { data, error } = await clienteBackend
    .from('cash_register_sessions')
    .update({
      closed_at: new Date().toISOString(),
      expected_cash: resumen.expectedCash,
      actual_cash: contado,
      card_total: resumen.cardTotal,
      web_total: resumen.webTotal,
      other_total: resumen.otherTotal,
      discrepancy: redondearCentavos(contado - resumen.expectedCash),
      notes: notas || null,
      status: 'closed',
    })
    .eq('id', sesion.id)
    .eq('status', 'open')
    .select()
    .abortSignal(limiteDeEspera())
    .single()
  // Where only the answer was lost, the cashier still has to hear whether the cash was right.
  const cerrada = error ? await leerCerrada(sesion.id, contado) : data
  if (!cerrada) throw error
  // The backend adds up once more while it closes: what came in meanwhile is in the drawer, too.
  return Number(cerrada.discrepancy)
}

const ENTRE_LECTURAS_MS = 1_500

/**
 * The session, if it was closed with this count; null when it is still open. After a lost answer the backend is asked
 * until the line works again.
 */
async function leerCerrada(id: string, contado: number): Promise<Pick<SesionCaja, 'discrepancy'> | null> {
  const hasta = performance.now() + PACIENCIA_LARGA_MS
  while (performance.now() < hasta) {
    const { data, error, status } = await clienteBackend
      .from('cash_register_sessions')
      .select('discrepancy')
      .eq('id', id)
      .eq('status', 'closed')
      .eq('actual_cash', contado)
      .abortSignal(limiteDeEspera())
      .maybeSingle()
    if (!esErrorTransitorio(error, status)) return data
    await new Promise((seguir) => setTimeout(seguir, ENTRE_LECTURAS_MS))
  }
  throw new CierreSinRespuesta()
}
