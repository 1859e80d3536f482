/*
 * Pairs the stored values of templates and tasks with the Spanish words shown for them, in the
 * order in which a selector receives them. The value types come from the rows that are read, so a
 * misspelt value does not compile, whereas one left out of a list goes unnoticed there.
 */
import type { Plantilla, Tarea } from '@/admin/checklists/leerChecklists.ts'
import type { OpcionDeSelector } from '@/ui/Selector.tsx'

export const TIPOS: readonly OpcionDeSelector<Plantilla['type']>[] = [
  { valor: 'daily_operations', etiqueta: 'Operaciones Diarias' },
  { valor: 'repair', etiqueta: 'Reparación' },
  { valor: 'audit', etiqueta: 'Auditoría' },
  { valor: 'maintenance', etiqueta: 'Mantenimiento' },
]

export const FRECUENCIAS: readonly OpcionDeSelector<Plantilla['frequency']>[] = [
  { valor: 'daily', etiqueta: 'Diario' },
  { valor: 'weekly', etiqueta: 'Semanal' },
  { valor: 'monthly', etiqueta: 'Mensual' },
  { valor: 'one_time', etiqueta: 'Una vez' },
]

export const EVIDENCIAS: readonly OpcionDeSelector<Tarea['evidence_type']>[] = [
  { valor: 'none', etiqueta: 'Sin evidencia' },
  { valor: 'photo_required', etiqueta: 'Foto requerida' },
  { valor: 'text_required', etiqueta: 'Texto requerido' },
  { valor: 'photo_and_text', etiqueta: 'Foto y texto' },
]

/** What people call a stored value; one that nobody has named yet is shown as it is stored. */
export function etiquetaDe(opciones: readonly OpcionDeSelector<string>[], valor: string): string {
  // With FRECUENCIAS, 'weekly' gives 'Semanal', while an unlisted 'yearly' would come back as
  // 'yearly'.
  return opciones.find((opcion) => opcion.valor === valor)?.etiqueta ?? valor
}
