/*
 * Turns the one Abierto value into the dialog it names, so there is at most one of these dialogs
 * at a time. The switch on tipo narrows the union, which is how each case may read its own record,
 * such as abierto.area or abierto.ticket. The lists and names that the dialogs need come from the
 * checklists already loaded by the caller.
 */
import type { Abierto } from '@/admin/checklists/Abierto.ts'
import { DialogoAsignacion } from '@/admin/checklists/asignaciones/DialogoAsignacion.tsx'
import { DialogoRechazo } from '@/admin/checklists/asignaciones/DialogoRechazo.tsx'
import { EvidenceViewer } from '@/admin/checklists/asignaciones/EvidenceViewer.tsx'
import { DialogoArea } from '@/admin/checklists/configuracion/DialogoArea.tsx'
import { DialogoPlantilla } from '@/admin/checklists/configuracion/DialogoPlantilla.tsx'
import { DialogoTarea } from '@/admin/checklists/configuracion/DialogoTarea.tsx'
import type { Checklists } from '@/admin/checklists/leerChecklists.ts'
import { DetalleTicket } from '@/admin/tickets/DetalleTicket.tsx'
import { DialogoTicket } from '@/admin/tickets/DialogoTicket.tsx'

interface DialogosChecklistsProps {
  readonly abierto: Abierto
  readonly checklists: Checklists
  readonly usuario: string
  readonly sucursal: string
  readonly esAdmin: boolean
  readonly onCambio: () => void
  readonly onCerrar: () => void
}

/** The dialog that was asked for. */
export function DialogosChecklists({ abierto, esAdmin, onCambio, ...comunes }: DialogosChecklistsProps) {
  const { checklists, usuario, sucursal, onCerrar } = comunes
  // For dialogs whose work is over once it succeeds: closes first, then reports the change. The
  // ticket's detail gets onCambio and onCerrar apart instead, so it can report a change and stay
  // open.
  function terminar(): void {
    onCerrar()
    onCambio()
  }

  switch (abierto.tipo) {
    case 'area':
      return <DialogoArea area={abierto.area} onFin={terminar} onCerrar={onCerrar} />
    case 'plantilla':
      return (
        <DialogoPlantilla
          plantilla={abierto.plantilla}
          areas={checklists.areas}
          onFin={terminar}
          onCerrar={onCerrar}
        />
      )
    case 'tarea':
      // lugar counts the tasks that this template already has: with three of its own and five of
      // another template it is 3.
      return (
        <DialogoTarea
          tarea={abierto.tarea}
          plantilla={abierto.plantilla}
          lugar={checklists.tareas.filter(({ template_id }) => template_id === abierto.plantilla).length}
          onFin={terminar}
          onCerrar={onCerrar}
        />
      )
    case 'asignar':
      // comunes holds checklists, usuario, sucursal and onCerrar; esAdmin and onCambio were taken
      // out above, so they do not reach the dialogs that are given this spread.
      return <DialogoAsignacion {...comunes} onAsignado={terminar} />
    case 'rechazar':
      return <DialogoRechazo asignacion={abierto.asignacion} onRechazado={terminar} onCerrar={onCerrar} />
    case 'evidencia':
      return (
        <EvidenceViewer
          asignacion={abierto.asignacion}
          responsable={checklists.nombres.get(abierto.asignacion.assigned_to)}
          sucursal={sucursal}
          onCerrar={onCerrar}
        />
      )
    case 'reportar':
      return <DialogoTicket {...comunes} />
    case 'ticket':
      return (
        <DetalleTicket
          key={abierto.ticket.id}
          ticket={abierto.ticket}
          nombres={checklists.nombres}
          usuario={usuario}
          esAdmin={esAdmin}
          onCambio={onCambio}
          onCerrar={onCerrar}
        />
      )
  }
}
