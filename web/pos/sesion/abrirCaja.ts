import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import { hacer } from '@/pos/cola/hacer.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

interface DatosApertura {
  readonly fondo: number
  readonly sinInternet: boolean
  readonly gestor: GestorSincronizacion
}

interface Apertura {
  readonly tipo: 'abierta' | 'yaAbierta' | 'guardada'
  readonly sesion: SesionCaja
}

/** Opens the cashier's drawer; without network in this till alone, until the queue has told the backend. */
export async function abrirCaja({ fondo, sinInternet, gestor }: DatosApertura): Promise<Apertura> {
  const { userId: user_id, branchId: branch_id } = gestor
  const id = nuevoUuid()
  const opened_at = momentoServidor()
  const payload = { session_id: id, branch_id, fondo, opened_at }
  const { hecho } = await hacer(gestor, { tipo: 'abrir_caja', payload }, { porCola: sinInternet })
  // Opened on another device, or by an earlier press whose answer never came.
  if (hecho && hecho !== id) return { tipo: 'yaAbierta', sesion: await leerSesion(hecho) }
  const sesion: SesionCaja = {
    id,
    user_id,
    branch_id,
    status: 'open',
    opened_at,
    closed_at: null,
    opening_balance: fondo,
    expected_cash: fondo,
    actual_cash: null,
    card_total: 0,
    web_total: 0,
    other_total: 0,
    discrepancy: null,
    notes: null,
  }
  return hecho ? { tipo: 'abierta', sesion } : { tipo: 'guardada', sesion: { ...sesion, local: true } }
}

async function leerSesion(id: string): Promise<SesionCaja> {
  const { data } = await clienteBackend
    .from('cash_register_sessions')
    .select()
    .eq('id', id)
    .abortSignal(limiteDeEspera())
    .single()
    .throwOnError()
  return data
}
