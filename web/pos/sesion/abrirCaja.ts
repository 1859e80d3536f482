import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { REPETIDA } from '@/core/backend/codigosDeRechazo.ts'
import { marcarSinConexion } from '@/core/conexion/conexion.ts'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'
import { momentoServidor } from '@/core/conexion/horaServidor.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { type Encolador, encolarAperturaCaja } from '@/pos/offline/encolar.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

interface DatosApertura {
  readonly userId: string
  readonly branchId: string | null
  readonly fondo: number
  readonly sinInternet: boolean
  readonly gestor: Encolador | null
}

export type Apertura =
  | { readonly tipo: 'abierta' | 'yaAbierta' | 'guardada'; readonly sesion: SesionCaja }
  | { readonly tipo: 'fallida' }

/** Opens the cashier's drawer; without network in this till alone, until the queue has told the backend. */
export async function abrirCaja(datos: DatosApertura): Promise<Apertura> {
  // The id is made before the first attempt: when only the answer was lost, the queue finds the session that it made.
  const id = nuevoUuid()
  try {
    return (!datos.sinInternet && (await abrirEnBackend(id, datos))) || (await abrirAqui(id, datos))
  } catch (causa) {
    console.error('Error opening register:', causa)
    return { tipo: 'fallida' }
  }
}

async function abrirEnBackend(
  id: string,
  { userId, branchId, fondo }: DatosApertura,
): Promise<Apertura | null> {
  const { data, error, status } = await clienteBackend
    .from('cash_register_sessions')
    .insert({ id, user_id: userId, opening_balance: fondo, status: 'open', branch_id: branchId ?? '' })
    .select()
    .abortSignal(limiteDeEspera())
    .single()
  if (!error) return { tipo: 'abierta', sesion: data }
  if (esErrorTransitorio(error, status)) {
    marcarSinConexion()
    return null
  }
  if (error.code !== REPETIDA) throw error
  // The session was opened on another device, by an earlier press whose answer never came, or by this one, which the
  // browser has sent again.
  const { data: abiertas } = await clienteBackend
    .from('cash_register_sessions')
    .select()
    .eq('user_id', userId)
    .eq('status', 'open')
    .abortSignal(limiteDeEspera())
    .throwOnError()
  const sesion = abiertas.find((abierta) => abierta.branch_id === branchId)
  if (!sesion) throw error
  return { tipo: sesion.id === id ? 'abierta' : 'yaAbierta', sesion }
}

async function abrirAqui(id: string, { userId, branchId, fondo, gestor }: DatosApertura): Promise<Apertura> {
  if (!gestor || !branchId) throw new Error('No se pudo abrir la cola local')
  const openedAt = momentoServidor()
  await encolarAperturaCaja(gestor, { sessionId: id, branchId, fondo, openedAt })
  return {
    tipo: 'guardada',
    sesion: {
      id,
      user_id: userId,
      branch_id: branchId,
      status: 'open',
      opened_at: openedAt,
      closed_at: null,
      opening_balance: fondo,
      expected_cash: fondo,
      actual_cash: null,
      card_total: 0,
      web_total: 0,
      other_total: 0,
      discrepancy: null,
      notes: null,
      local: true,
    },
  }
}
