/*
 * Connects React to the queue of operations that one person has pending in one branch. User and
 * branch pick a manager, whose queue is read as an external store, so a change in it renders the
 * caller again. Around that run three effects: the device is registered for the branch while
 * online, the person's managers are woken to deal with branches they no longer work in, and the
 * current manager syncs as soon as it is chosen. What comes back combines the counts, the queue
 * and actions that pass through to the manager.
 */
import { useEffect, useEffectEvent, useMemo, useState, useSyncExternalStore } from 'react'
import { useConexion } from '@/core/conexion/useConexion.ts'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { type ConteosCola, contarCola } from '@/pos/cola/consultasCola.ts'
import { registrarDispositivo } from '@/pos/cola/dispositivo.ts'
import type { GestorSincronizacion } from '@/pos/cola/GestorSincronizacion.ts'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { despertarGestores, obtenerGestor } from '@/pos/cola/obtenerGestor.ts'

export interface ColaOffline extends ConteosCola {
  /** Null until both the person and the branch are known. */
  readonly gestor: GestorSincronizacion | null
  readonly ops: readonly OperacionCola[]
  readonly rechazadas: readonly OperacionCola[]
  readonly sincronizar: () => Promise<void>
  readonly reintentar: (opId: string, pin?: string) => Promise<void>
  readonly descartar: (opId: string) => Promise<void>
  readonly registrarDiferencia: (opId: string, nota?: string) => Promise<{ resuelto: boolean }>
}

/**
 * One shared array, because useSyncExternalStore compares snapshots by identity: a new [] on each
 * read would look like a change and render without end.
 */
const SIN_OPERACIONES: readonly OperacionCola[] = []

/** What this till still has to send, for the signed-in person in the current branch. */
export function useColaOffline(onSincronizado?: () => void): ColaOffline {
  const userId = useAuth().user?.id
  const { branches, currentBranchId, loading } = useBranch()
  const { enLinea } = useConexion()
  const gestor = useMemo(
    () => (userId && currentBranchId ? obtenerGestor(userId, currentBranchId) : null),
    [userId, currentBranchId],
  )
  const ops = useSyncExternalStore(
    gestor?.cola.suscribir ?? sinCambios,
    () => gestor?.cola.ops ?? SIN_OPERACIONES,
  )

  // Registered here, because the old branch's manager lives on after a change of branch and would take the code back.
  const [registrada, setRegistrada] = useState<string | null>(null)
  // Without a manager this is null, the same as the first value of registrada, so no retry is
  // asked for until there is a branch.
  const branchId = gestor?.branchId ?? null
  const registrar = async () => {
    // Keeps the branch's id rather than a yes or no, so that moving to another branch makes the
    // device count as unregistered again.
    if (branchId && (await registrarDispositivo(branchId))) setRegistrada(branchId)
  }
  const alEmpezar = useEffectEvent(registrar)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the branch that the device is in now
  useEffect(() => {
    if (enLinea) void alEmpezar()
  }, [enLinea, branchId])
  // Without a code the device could sell nothing once the network is gone.
  useReintento(enLinea && registrada !== branchId, registrar)

  useEffect(() => {
    // While the branches load, the list may be incomplete, and a branch missing from it would be
    // treated below as one the person has left.
    if (!userId || loading) return
    const trabajaEn = new Set(branches.map(({ id }) => id))
    despertarGestores(userId)
      .then((gestores) =>
        Promise.all(
          gestores.map((uno) => (trabajaEn.has(uno.branchId) ? undefined : uno.entregarDetenidas())),
        ),
      )
      .catch((causa) => console.error('[cola] no se pudieron leer las colas', causa))
  }, [userId, loading, branches])

  // An effect event calls the latest callback without being a dependency; otherwise a caller
  // passing an inline function would start a sync on each render.
  const avisar = useEffectEvent(() => onSincronizado?.())
  useEffect(() => {
    if (!gestor) return
    gestor.sincronizar().catch((causa) => console.error('[cola] no se pudo sincronizar', causa))
    // The returned function ends the subscription when the manager changes or the component goes.
    return gestor.suscribirSincronizado(() => avisar())
  }, [gestor])

  return useMemo(
    () => ({
      ...contarCola(ops),
      gestor,
      ops,
      rechazadas: ops.filter(({ estado }) => estado === 'rechazado'),
      sincronizar: async () => gestor?.sincronizar(),
      reintentar: async (opId, pin) => gestor?.reintentar(opId, pin),
      descartar: async (opId) => gestor?.descartar(opId),
      // Without a manager nothing can be settled, so the answer is a plain no; the other actions
      // then resolve without doing anything.
      registrarDiferencia: async (opId, nota) =>
        gestor ? gestor.registrarDiferencia(opId, nota) : { resuelto: false },
    }),
    [gestor, ops],
  )
}

function sinCambios(): () => void {
  return () => {}
}
