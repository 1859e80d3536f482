import { pideFotos } from '@/admin/checklists/evidencia.ts'
import type { Avance, Tarea } from '@/admin/misChecklists/avance.ts'

export interface FotoTomada {
  readonly id: string
  readonly archivo: File
  readonly guardada: boolean
  /** Taken with the camera there and then. */
  readonly enVivo: boolean
}

/** What somebody says about a task before it is completed. */
export interface Borrador {
  /** The completion's id, kept from try to try: whatever got lost on the way, the task counts once. */
  readonly id: string
  readonly notas: string
  readonly problema: boolean
  /** Photos that arrived before the checklist was opened. */
  readonly fotosPrevias: number
  readonly fotos: readonly FotoTomada[]
  /** A photo was taken and is still being made smaller: whoever went on now would leave it behind. */
  readonly preparando: boolean
}

/** `id` is for a task that the backend does not know yet. */
export function nuevoBorrador(id: string, avance?: Avance): Borrador {
  return {
    id: avance?.id ?? id,
    notas: avance?.notas ?? '',
    problema: avance?.problema ?? false,
    fotosPrevias: avance?.fotos ?? 0,
    fotos: [],
    preparando: false,
  }
}

export const cuantasFotos = ({ fotosPrevias, fotos }: Borrador): number => fotosPrevias + fotos.length

export const exigeNotas = (tarea: Tarea, { problema }: Borrador): boolean => problema || tarea.requires_notes

/** What is missing before the task can be completed; null when nothing is. */
export function loQueFalta(tarea: Tarea, borrador: Borrador): string | null {
  if (pideFotos(tarea.evidence_type) && cuantasFotos(borrador) < tarea.min_photos) {
    return `Se requieren al menos ${tarea.min_photos} foto(s)`
  }
  if (borrador.notas.trim()) return null
  if (borrador.problema) return 'Escribe qué problema encontraste'
  return tarea.requires_notes ? 'Las notas son requeridas para esta tarea' : null
}
