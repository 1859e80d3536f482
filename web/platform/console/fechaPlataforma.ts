import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'

/** A moment in the viewer's own time: the console belongs to no restaurant whose clock could hold. */
export function fechaPlataforma(momento: string | null | undefined, conHora = false): string {
  if (!momento) return '—'
  return formatoDeFecha('es-MX', { dateStyle: 'medium', ...(conHora && { timeStyle: 'short' }) }).format(
    new Date(momento),
  )
}
