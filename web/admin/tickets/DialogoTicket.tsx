/*
 * Collects a new repair ticket in a form and inserts it for the given branch. The fields are kept
 * as the inputs give them, and `crear` checks them, turns them into columns and works out the
 * status and the deadline. Success closes the dialog; a failure leaves it open with everything
 * that was typed.
 */
import { useState } from 'react'
import { enteroO } from '@/admin/checklists/entero.ts'
import type { Checklists, Ticket } from '@/admin/checklists/leerChecklists.ts'
import { PRIORIDADES } from '@/admin/tickets/estadosDeTicket.ts'
import { useAltaUnica } from '@/core/backend/useAltaUnica.ts'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface DialogoTicketProps {
  readonly checklists: Checklists
  readonly usuario: string
  readonly sucursal: string
  readonly onCerrar: () => void
}

const HORA_MS = 60 * 60 * 1000
/**
 * Keeps the order in which PRIORIDADES is written, from low to critical. `Object.entries` types
 * its keys as plain strings, hence the cast.
 */
const prioridades = Object.entries(PRIORIDADES).map(([valor, { etiqueta }]) => ({
  valor: valor as Ticket['priority'],
  etiqueta,
}))

/** Reports something that is broken. */
export function DialogoTicket({
  checklists: { areas, personal },
  usuario,
  sucursal,
  onCerrar,
}: DialogoTicketProps) {
  // An empty `area_id` or `assigned_to` means that nothing was chosen, and becomes null in the
  // row. `horas` is text so that the field can be empty while somebody types.
  const [forma, setForma] = useState({
    title: '',
    description: '',
    area_id: '',
    priority: 'medium' as Ticket['priority'],
    assigned_to: '',
    horas: '24',
    requires_evidence: true,
  })
  const agregar = useAltaUnica()
  // Merges into the latest state rather than the one of this render, so two changes in a row do
  // not undo each other.
  const cambiar = (cambios: Partial<typeof forma>) => setForma((antes) => ({ ...antes, ...cambios }))

  async function crear(): Promise<void> {
    // What needs converting is taken out; `resto` goes to the table under its own names. A field
    // added to the form is therefore sent as a column unless it is taken out here too.
    const { horas, area_id, assigned_to, ...resto } = forma
    if (!forma.title.trim() || !forma.description.trim()) {
      return avisar.error('Título y descripción son requeridos')
    }
    // One reading of the clock serves both dates. With 24 hours and somebody assigned, `due_date`
    // is exactly 86,400,000 ms after `assigned_at`.
    const ahora = ahoraServidor()
    const resolution_time_hours = enteroO(24, horas)
    // The second argument is the form as typed and not the row, whose dates differ at each attempt
    // even when nobody has changed anything. Choosing a person gives 'assigned' with its date;
    // choosing nobody gives 'open' and null for both columns.
    const error = await agregar('repair_tickets', forma, {
      ...resto,
      area_id: area_id || null,
      created_by: usuario,
      assigned_to: assigned_to || null,
      assigned_at: assigned_to ? new Date(ahora).toISOString() : null,
      status: assigned_to ? 'assigned' : 'open',
      due_date: new Date(ahora + resolution_time_hours * HORA_MS).toISOString(),
      resolution_time_hours,
      branch_id: sucursal,
    })
    if (error) {
      avisar.error('Error al crear ticket', { descripcion: mensajeDeError(error) })
      // Returns before `onCerrar`, which would take the filled form away.
      return
    }
    avisar.exito('Ticket creado correctamente')
    onCerrar()
  }

  return (
    <DialogoFormulario
      titulo="Nuevo Ticket de Reparación"
      accion="Crear Ticket"
      onEnviar={crear}
      onCerrar={onCerrar}
      className="sm:grid-cols-2"
    >
      <Campo etiqueta="Título" className="sm:col-span-2">
        <Entrada
          autoFocus
          placeholder="Ej: Fuga de agua en cocina"
          value={forma.title}
          onChange={({ target }) => cambiar({ title: target.value })}
        />
      </Campo>
      <Campo etiqueta="Descripción detallada" className="sm:col-span-2">
        <AreaTexto
          rows={4}
          placeholder="Describe el problema a detalle..."
          value={forma.description}
          onChange={({ target }) => cambiar({ description: target.value })}
        />
      </Campo>
      <Campo etiqueta="Área (opcional)">
        <Selector
          valor={forma.area_id || undefined}
          onCambio={(area_id) => cambiar({ area_id })}
          opciones={areas
            .filter(({ is_active }) => is_active)
            .map(({ id, name, color }) => ({ valor: id, etiqueta: name, color }))}
          placeholder="Selecciona área"
        />
      </Campo>
      <Campo etiqueta="Prioridad">
        <Selector
          valor={forma.priority}
          onCambio={(priority) => cambiar({ priority })}
          opciones={prioridades}
        />
      </Campo>
      <Campo etiqueta="Asignar a (opcional)">
        <Selector
          valor={forma.assigned_to || undefined}
          onCambio={(assigned_to) => cambiar({ assigned_to })}
          opciones={personal.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre }))}
          placeholder="Sin asignar"
        />
      </Campo>
      <Campo etiqueta="Tiempo de solución (horas)">
        <Entrada
          type="number"
          inputMode="numeric"
          min={1}
          value={forma.horas}
          onChange={({ target }) => cambiar({ horas: target.value })}
        />
      </Campo>
      <Casilla
        valor={forma.requires_evidence}
        onCambio={(requires_evidence) => cambiar({ requires_evidence })}
        className="sm:col-span-2"
      >
        Requiere evidencia fotográfica
      </Casilla>
    </DialogoFormulario>
  )
}
