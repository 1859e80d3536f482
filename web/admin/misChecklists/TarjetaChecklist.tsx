import { CalendarDays, ChevronRight, LoaderCircle } from 'lucide-react'
import { PuntoDeArea } from '@/admin/checklists/PuntoDeArea.tsx'
import type { MiChecklist } from '@/admin/misChecklists/leerMisChecklists.ts'
import { fechaDeTexto } from '@/core/fechas/fechaDeTexto.ts'
import { useNombreDeSucursal } from '@/core/sucursal/useNombreDeSucursal.ts'
import { Insignia } from '@/ui/Insignia.tsx'

interface TarjetaChecklistProps {
  readonly checklist: MiChecklist
  readonly abriendo: boolean
  readonly disabled: boolean
  readonly onAbrir: () => void
}

const diaYMes = new Intl.DateTimeFormat('es', { day: '2-digit', month: 'short' })
const estados: Readonly<Record<string, string>> = {
  pending: 'Pendiente',
  rejected: 'Rechazado',
  overdue: 'Vencido',
}

/** A checklist that waits for its person; the whole card opens it. */
export function TarjetaChecklist({ checklist, abriendo, disabled, onAbrir }: TarjetaChecklistProps) {
  const { template, due_date, due_time, status, notes } = checklist
  const sucursal = useNombreDeSucursal()(checklist.branch_id)
  const Senal = abriendo ? LoaderCircle : ChevronRight
  return (
    <button
      type="button"
      disabled={disabled}
      aria-busy={abriendo || undefined}
      onClick={onAbrir}
      className="flex min-h-20 w-full items-center gap-3 rounded-xl border bg-card px-4 py-3 text-left hover:bg-accent active:scale-[0.99]"
    >
      <PuntoDeArea color={template?.area?.color} />
      <span className="min-w-0 flex-1">
        <span className="block font-medium wrap-break-word">{template?.name}</span>
        <span className="mt-1 flex items-center gap-1.5 text-sm text-muted-foreground">
          <CalendarDays aria-hidden className="size-4" />
          {diaYMes.format(fechaDeTexto(due_date))}
          {due_time && ` - ${due_time}`}
          {sucursal && ` · ${sucursal}`}
        </span>
        {status === 'rejected' && notes && (
          <span className="mt-1 block text-sm wrap-break-word text-destructive">Rechazado: {notes}</span>
        )}
      </span>
      <Insignia tono={status === 'in_progress' ? 'info' : 'peligro'}>
        {estados[status] ?? 'En Progreso'}
      </Insignia>
      <Senal
        aria-hidden
        className={`size-5 shrink-0 text-muted-foreground ${abriendo ? 'animate-spin' : ''}`}
      />
    </button>
  )
}
