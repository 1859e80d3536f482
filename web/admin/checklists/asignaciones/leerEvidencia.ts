/*
 * Reads the reported tasks of one assignment within one branch, oldest first, and joins a signed
 * link to each photo. A failed query throws instead of giving an empty list.
 */
import { CUBO_DE_CHECKLISTS } from '@/admin/checklists/evidencia.ts'
import { urlsFirmadasEvidencia } from '@/core/archivos/evidenciaPrivada.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'

/**
 * Derived from the reader's result, so a change to the selected columns reaches its users by
 * itself.
 */
export type TareaHecha = Awaited<ReturnType<typeof leerEvidencia>>[number]

/** What somebody has reported of each task, with links to the photos. */
export async function leerEvidencia(asignacion: string, sucursal: string) {
  const { data } = await clienteBackend
    .from('checklist_task_completions')
    .select(
      `id, completed_at, notes, value_recorded, is_compliant, tarea:checklist_tasks(title, evidence_type),
       fotos:checklist_evidence_photos(id, photo_url, is_live_photo, captured_at)`,
    )
    .eq('assignment_id', asignacion)
    .eq('branch_id', sucursal)
    .order('completed_at')
    .order('captured_at', { referencedTable: 'fotos' })
    .throwOnError()
  // Signs the photos of all tasks in one call, not one call per task.
  const enlaces = await urlsFirmadasEvidencia(
    CUBO_DE_CHECKLISTS,
    data.flatMap(({ fotos }) => fotos.map(({ photo_url }) => photo_url)),
  )
  // `enlace` is undefined for a photo whose path got no link.
  return data.map((hecha) => ({
    ...hecha,
    fotos: hecha.fotos.map((foto) => ({ ...foto, enlace: enlaces.get(foto.photo_url) })),
  }))
}
