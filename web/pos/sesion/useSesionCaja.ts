import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useRealtimeSubscription } from '@/core/cambios/useRealtimeSubscription.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { guardarSesionCaja, leerSesionCaja } from '@/core/local/sesionCajaGuardada.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import type { ColaOffline } from '@/pos/cola/useColaOffline.ts'
import type { SesionCaja } from '@/pos/sesion/SesionCaja.ts'

export type EstadoCaja =
  | { readonly fase: 'buscando' }
  | { readonly fase: 'cerrada' }
  | { readonly fase: 'abierta'; readonly sesion: SesionCaja }

interface CajaDelTurno {
  readonly estado: EstadoCaja
  /** After an opening, a closing, or a change of the session's row. */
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
  { gestor }: Pick<ColaOffline, 'gestor'>,
): CajaDelTurno {
  const { enLinea } = useConexion()
  const [estado, setEstado] = useState(BUSCANDO)
  const [vuelta, setVuelta] = useState(0)
  const [sinRespuesta, setSinRespuesta] = useState(false)
  /** Openings and closings. A search that began before one would take it back. */
  const cambios = useRef(0)

  const operaciones = useEffectEvent(async () => {
    await gestor?.cola.cargar()
    return gestor?.cola.ops ?? []
  })

  // biome-ignore lint/correctness/useExhaustiveDependencies: each turn looks again
  useEffect(() => {
    if (!userId || !branchId) return
    let abandonada = false
    const alEmpezar = cambios.current
    const vale = () => !abandonada && alEmpezar === cambios.current
    async function resolver(persona: string, sucursal: string): Promise<void> {
      const guardada = await leerSesionCaja(persona, sucursal)
      // Selling does not wait for the backend to say what this till knows.
      if (vale() && guardada) setEstado(enEstado(guardada))
      const leida = enLinea ? await leerSesionAbierta(persona, sucursal, Boolean(guardada)) : undefined
      const sesion = elegirSesion(leida, guardada, await operaciones())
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
    // Each search ends the one before it: on a slow line none would ever come to its end.
    setSinRespuesta(false)
    buscar()
  })
  // Closed in another tab or on another device, it takes no more sales here either.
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
    .abortSignal(limiteDeEspera(hayGuardada))
    .maybeSingle()
  return error ? undefined : data
}

/**
 * A session that was opened without network counts only while the queue still has to tell the backend of it. Kept
 * longer, it would take charges that nobody accepts, and could never be closed.
 */
export function elegirSesion(
  leida: SesionCaja | null | undefined,
  guardada: SesionCaja | null | undefined,
  ops: readonly OperacionCola[],
): SesionCaja | null {
  if (leida) return leida
  const apertura = ops.find((op) => op.tipo === 'abrir_caja' && op.payload.session_id === guardada?.id)
  if (leida === undefined) return guardada?.local && !apertura ? null : (guardada ?? null)
  return guardada?.local && apertura && apertura.estado !== 'hecho' ? guardada : null
}
