import { pideFotos } from '@/admin/checklists/evidencia.ts'
import type { Fila } from '@/core/backend/Fila.ts'

export type Tarea = Fila<'checklist_tasks'>

/** What the backend holds of a task. */
export interface Avance {
  /** The completion's. */
  readonly id: string
  readonly notas: string
  readonly problema: boolean
  readonly fotos: number
}

export type Avances = ReadonlyMap<string, Avance>

/** Whose photos got lost on the way is not done yet, although it was completed. */
export function estaHecha(tarea: Tarea, avances: Avances): boolean {
  const avance = avances.get(tarea.id)
  return avance !== undefined && (!pideFotos(tarea.evidence_type) || avance.fotos >= tarea.min_photos)
}

/** The place of the first task that is still to do; the first of all when none is. */
export function primeraPendiente(tareas: readonly Tarea[], avances: Avances): number {
  return Math.max(
    0,
    tareas.findIndex((tarea) => !estaHecha(tarea, avances)),
  )
}
