/*
 * Tells from a task's kind of evidence whether photos, text or both are asked for;
 * 'photo_and_text' counts for both questions.
 */
import type { Fila } from '@/core/backend/Fila.ts'

export type TipoEvidencia = Fila<'checklist_tasks'>['evidence_type']

/** The private bucket of the photos. */
export const CUBO_DE_CHECKLISTS = 'checklist-evidence'

export const pideFotos = (tipo: TipoEvidencia): boolean =>
  tipo === 'photo_required' || tipo === 'photo_and_text'

export const pideTexto = (tipo: TipoEvidencia): boolean =>
  tipo === 'text_required' || tipo === 'photo_and_text'
