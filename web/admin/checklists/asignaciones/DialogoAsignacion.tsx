/*
 * Collects a template, a person, a due date and, if wanted, a time and weekdays, and stores them
 * as one row of checklist_assignments. If weekdays were chosen it then starts the backend's
 * generation of recurring assignments, and only after that tells the caller. A failure to store
 * the row leaves the dialog open with its choices.
 */
import { useState } from 'react'
import type { Checklists } from '@/admin/checklists/leerChecklists.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { useAltaUnica } from '@/core/backend/useAltaUnica.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { EntradaFecha } from '@/core/fechas/EntradaFecha.tsx'
import { jornadaActual } from '@/core/fechas/jornadaActual.ts'
import { SelectorDiasSemana } from '@/core/fechas/SelectorDiasSemana.tsx'
import { SEMANA } from '@/core/fechas/semana.ts'
import { useFechaPorElegir } from '@/core/fechas/useFechaPorElegir.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface DialogoAsignacionProps {
  readonly checklists: Checklists
  readonly usuario: string
  readonly sucursal: string
  readonly onAsignado: () => void
  readonly onCerrar: () => void
}

/**
 * The values that the day picker and the stored row use, in the order of SEMANA. The 'L-V'
 * shortcut takes the first five, so it relies on that order beginning with Monday.
 */
const TODOS: string[] = SEMANA.map(({ ingles }) => ingles)
const atajos: readonly { readonly etiqueta: string; readonly dias: string[] }[] = [
  { etiqueta: 'L-V', dias: TODOS.slice(0, 5) },
  { etiqueta: 'Todos', dias: TODOS },
  { etiqueta: 'Ninguno', dias: [] },
]

/** Gives a checklist to somebody, once or every week. */
export function DialogoAsignacion({
  checklists: { plantillas, asignables },
  usuario,
  sucursal,
  onAsignado,
  onCerrar,
}: DialogoAsignacionProps) {
  const [plantilla, setPlantilla] = useState<string>()
  const [persona, setPersona] = useState<string>()
  const [fecha, setFecha] = useFechaPorElegir(jornadaActual)
  const [hora, setHora] = useState('')
  // Holds the `ingles` values, not the names people read; the sentence under the picker looks each
  // name up in SEMANA and falls back to the value itself.
  const [dias, setDias] = useState<string[]>([])
  const agregar = useAltaUnica()
  // Only active templates are offered.
  const activas = plantillas.filter(({ is_active }) => is_active)

  async function asignar(): Promise<void> {
    // The time and the weekdays may stay empty. This check also narrows the three values, which
    // may be undefined until chosen, for the row below.
    if (!plantilla || !persona || !fecha) return avisar.error('Completa todos los campos requeridos')
    // For due_time the typed hour wins, then the template's own, then null: with the field empty
    // and a template due at 10:00, the row gets 10:00. Empty weekdays become null, which marks an
    // assignment given once.
    const fila = {
      template_id: plantilla,
      assigned_to: persona,
      assigned_by: usuario,
      due_date: fecha,
      due_time: hora || plantillas.find(({ id }) => id === plantilla)?.due_time || null,
      recurring_days: dias.length > 0 ? dias : null,
      branch_id: sucursal,
    }
    try {
      // A refusal comes back as a value and is explained to the user by its message; what is
      // thrown instead goes to the catch below. Either way onAsignado is not reached, so the
      // dialog does not close.
      const error = await agregar('checklist_assignments', fila, fila)
      if (error) {
        console.error('Error creating assignment:', error)
        avisar.error(`Error al crear asignación: ${mensajeDeError(error)}`)
        return
      }
      // Comes after the row is stored and is awaited before onAsignado, so that what it generates
      // can already be there when the caller hears of the change.
      if (dias.length > 0) {
        // Should it fail, the daily run gives today's checklist a little later.
        await rpcSeguro('generate_recurring_checklist_assignments', {})
      }
      avisar.exito('Checklist asignado correctamente')
      onAsignado()
    } catch (causa) {
      console.error('Exception creating assignment:', causa)
      avisar.error('Error inesperado al crear asignación')
    }
  }

  return (
    <DialogoFormulario
      titulo="Nueva Asignación de Checklist"
      accion="Asignar"
      onEnviar={asignar}
      onCerrar={onCerrar}
      className="grid-cols-2"
    >
      <Campo etiqueta="Plantilla de Checklist" className="col-span-2">
        <Selector
          valor={plantilla}
          onCambio={setPlantilla}
          opciones={activas.map(({ id, name, area }) => ({
            valor: id,
            etiqueta: name,
            color: area?.color ?? '#3B82F6',
          }))}
          placeholder="Selecciona una plantilla"
        />
      </Campo>
      <Campo etiqueta="Asignar a" className="col-span-2">
        <Selector
          valor={persona}
          onCambio={setPersona}
          opciones={asignables.map(({ id, nombre }) => ({ valor: id, etiqueta: nombre }))}
          placeholder="Selecciona un usuario"
        />
      </Campo>
      <Campo etiqueta="Fecha límite inicial">
        <EntradaFecha valor={fecha} onCambio={setFecha} />
      </Campo>
      <Campo etiqueta="Hora límite (opcional)">
        <Entrada type="time" value={hora} onChange={({ target }) => setHora(target.value)} />
      </Campo>
      <section className="col-span-2 grid gap-2">
        <h3 className="text-sm font-medium">Días de asignación recurrente (opcional)</h3>
        <p className="text-sm text-muted-foreground">
          Selecciona los días en que este checklist se asignará automáticamente cada semana
        </p>
        <SelectorDiasSemana
          por="ingles"
          letras
          valor={dias}
          onCambio={setDias}
          aria-label="Días de asignación recurrente"
        />
        <div className="flex gap-1">
          {atajos.map(({ etiqueta, dias: suyos }) => (
            <Button key={etiqueta} variant="ghost" onClick={() => setDias(suyos)}>
              {etiqueta}
            </Button>
          ))}
        </div>
        {dias.length > 0 && (
          <p className="text-sm">
            Se asignará los:{' '}
            {dias.map((dia) => SEMANA.find(({ ingles }) => ingles === dia)?.nombre ?? dia).join(', ')}
          </p>
        )}
      </section>
    </DialogoFormulario>
  )
}
