import { enteroO } from '@/admin/checklists/entero.ts'
import { pideFotos, type TipoEvidencia } from '@/admin/checklists/evidencia.ts'
import type { Tarea } from '@/admin/checklists/leerChecklists.ts'

/** A task as it is typed. */
export interface FormaTarea {
  readonly title: string
  readonly description: string
  readonly instructions: string
  readonly evidence_type: TipoEvidencia
  readonly expected_value: string
  readonly photo_must_be_live: boolean
  readonly min: string
  readonly max: string
  readonly requires_notes: boolean
  readonly is_critical: boolean
}

export function formaDeTarea(tarea: Tarea | null): FormaTarea {
  return {
    title: tarea?.title ?? '',
    description: tarea?.description ?? '',
    instructions: tarea?.instructions ?? '',
    evidence_type: tarea?.evidence_type ?? 'none',
    expected_value: tarea?.expected_value ?? '',
    photo_must_be_live: tarea?.photo_must_be_live ?? true,
    min: `${tarea?.min_photos ?? 1}`,
    max: `${tarea?.max_photos ?? 3}`,
    requires_notes: tarea?.requires_notes ?? false,
    is_critical: tarea?.is_critical ?? false,
  }
}

/** What to store of a task, or what is wrong with it. */
export function valoresDeTarea({ min, max, ...forma }: FormaTarea) {
  if (!forma.title.trim()) return { falta: 'El título es requerido' }
  const min_photos = enteroO(1, min)
  const max_photos = enteroO(3, max)
  const conFotos = pideFotos(forma.evidence_type)
  // Nobody could ever complete it.
  if (conFotos && min_photos > max_photos) {
    return { falta: 'El mínimo de fotos no puede ser mayor que el máximo' }
  }
  return {
    valores: {
      ...forma,
      description: forma.description || null,
      instructions: forma.instructions || null,
      expected_value: forma.expected_value || null,
      min_photos,
      // Of a task without photos the figures are not in sight, so nobody could mend them.
      max_photos: Math.max(min_photos, max_photos),
    },
  }
}
