import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { limiteSegunCopia } from '@/core/conexion/limiteDeEspera.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { guardarSesionCaja, leerSesionCaja } from '@/core/local/sesionCajaGuardada.ts'
import type { EstadoCola, OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { traducirIds } from '@/pos/cola/traducirIds.ts'
import type { ColaOffline } from '@/pos/cola/useColaOffline.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

type EstadoCaja =
  | { readonly fase: 'buscando' }
  | { readonly fase: 'cerrada' }
  | { readonly fase: 'abierta'; readonly sesion: SesionCaja }

type Cola = Pick<EstadoCola, 'ops' | 'mapa'>

const SIN_COLA: Cola = { ops: [], mapa: {} }

interface CajaDelTurno {
  readonly estado: EstadoCaja
  /** To be called after an opening, a closing, or a change of the session's row. */
  readonly cambiar: (sesion: SesionCaja | null) => void
  /** Looks for the session again: the queue may have given it to the backend, or another device closed it. */
  readonly buscar: () => void
}

const BUSCANDO: EstadoCaja = { fase: 'buscando' }
const enEstado = (sesion: SesionCaja | null | undefined): EstadoCaja =>
  sesion ? { fase: 'abierta', sesion } : { fase: 'cerrada' }

/** The signed-in cashier's open drawer in this branch. */
export function useSesionCaja(
  userId: string | null,
  branchId: string | null,
  { gestor, ops }: Pick<ColaOffline, 'gestor' | 'ops'>,
): CajaDelTurno {
  const { enLinea } = useConexion()
  const [estado, setEstado] = useState(BUSCANDO)
  const [vuelta, setVuelta] = useState(0)
  const [sinRespuesta, setSinRespuesta] = useState(false)
  /** Counts openings and closings: the result of a search that began before one would undo it. */
  const cambios = useRef(0)

  const leerCola = useEffectEvent(async () => {
    await gestor?.cola.cargar().catch(() => {})
    return gestor?.cola ?? SIN_COLA
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: each turn looks again
  useEffect(() => {
    if (!userId || !branchId) return
    let abandonada = false
    const alEmpezar = cambios.current
    const vale = () => !abandonada && alEmpezar === cambios.current
    async function resolver(persona: string, sucursal: string): Promise<void> {
      const guardada = await leerSesionCaja(persona, sucursal)
      // The till knows its session: selling does not wait for the backend to confirm it.
      if (vale() && guardada) setEstado(enEstado(guardada))
      const leida = enLinea ? await leerSesionAbierta(persona, sucursal, Boolean(guardada)) : undefined
      const sesion = elegirSesion(leida, guardada, await leerCola())
      if (!vale()) return
      setEstado(enEstado(sesion))
      setSinRespuesta(enLinea && leida === undefined)
      if (leida !== undefined) void guardarSesionCaja(persona, sucursal, sesion)
    }
    void resolver(userId, branchId)
    return () => {
      abandonada = true
    }
  }, [userId, branchId, enLinea, vuelta])

  const buscar = useCallback(() => setVuelta((anterior) => anterior + 1), [])
  // An open drawer that the backend did not tell of once would ask for its float again.
  useReintento(sinRespuesta, () => {
    // Not repeated while a search is under way: each one cuts off the one before, and on a slow line none would ever
    // end.
    setSinRespuesta(false)
    buscar()
  })
  // Somebody may discard the queued opening while the till stands there. What is sold from then on would belong to no
  // drawer.
  const sinApertura =
    estado.fase === 'abierta' &&
    Boolean(estado.sesion.local) &&
    !aperturaDe(estado.sesion, { ops, mapa: gestor?.cola.mapa ?? {} })
  useEffect(() => {
    if (sinApertura) buscar()
  }, [sinApertura, buscar])
  // A session that is closed in another tab or on another device takes no more sales here either.
  useRealtimeSubscription(['cash_register_sessions'], buscar, 'caja-sesion', {
    filtro: `user_id=eq.${userId}`,
    activo: userId !== null,
  })

  return {
    estado: userId && branchId ? estado : BUSCANDO,
    cambiar(sesion) {
      cambios.current++
      setEstado(enEstado(sesion))
      if (userId && branchId) void guardarSesionCaja(userId, branchId, sesion)
    },
    buscar,
  }
}

/** Undefined when the backend does not say, null when it knows of none. */
async function leerSesionAbierta(
  userId: string,
  branchId: string,
  hayGuardada: boolean,
): Promise<SesionCaja | null | undefined> {
  const { data, error } = await clienteBackend
    .from('cash_register_sessions')
    .select()
    .eq('user_id', userId)
    .eq('branch_id', branchId)
    .eq('status', 'open')
    .order('opened_at', { ascending: false })
    .limit(1)
    .abortSignal(limiteSegunCopia(hayGuardada))
    .maybeSingle()
  // A session without an id comes from some gateway. Charges in it would name no drawer, and hold up the whole queue
  // for good.
  return error || (data && !data.id) ? undefined : data
}

/**
 * A session that was opened without network counts only while the queue still has to tell the backend of it. Kept
 * longer, it would take charges that nobody accepts, and could never be closed.
 */
export function elegirSesion(
  leida: SesionCaja | null | undefined,
  guardada: SesionCaja | null | undefined,
  cola: Cola,
): SesionCaja | null {
  if (leida) return leida
  const apertura = guardada && aperturaDe(guardada, cola)
  if (leida === undefined) return guardada?.local && !apertura ? null : (guardada ?? null)
  return guardada?.local && apertura && apertura.estado !== 'hecho' ? guardada : null
}

/**
 * The queue's operation that opened the session. It may carry another id by now: where the cashier had a session open
 * already, the backend has put this one down to that.
 */
function aperturaDe({ id }: SesionCaja, { ops, mapa }: Cola): OperacionCola | undefined {
  const suya = traducirIds(id, mapa)
  return ops.find((op) => op.tipo === 'abrir_caja' && op.payload.session_id === suya)
}
