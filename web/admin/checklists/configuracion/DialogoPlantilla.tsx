/*
 * Edits one checklist template, or a new one, in a form held as local state. The fields keep what
 * the inputs work with, so the time limit and the duration are text while typing. Submitting
 * checks the name and area, converts those two fields to what the table stores, saves, and then
 * calls onFin.
 */
import { useState } from 'react'
import { FRECUENCIAS, TIPOS } from '@/admin/checklists/configuracion/etiquetas.ts'
import { guardarConfiguracion } from '@/admin/checklists/configuracion/guardarConfiguracion.ts'
import { enteroO } from '@/admin/checklists/entero.ts'
import type { Area, Plantilla } from '@/admin/checklists/leerChecklists.ts'
import { RenglonInterruptor } from '@/menu/editor/RenglonInterruptor.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface DialogoPlantillaProps {
  /** Null makes a new one. */
  readonly plantilla: Plantilla | null
  /**
   * Fills the area selector, and its first entry is the preselected area of a new template.
   */
  readonly areas: readonly Area[]
  /**
   * Called once the save has resolved, and not when the check of name and area fails.
   */
  readonly onFin: () => void
  readonly onCerrar: () => void
}

export function DialogoPlantilla({ plantilla, areas, onFin, onCerrar }: DialogoPlantillaProps) {
  // Built once, on mount, so later changes to `plantilla` do not reach the form. A new template
  // starts as active, daily, 30 minutes long and without approval. `area_id` is undefined when
  // there are no areas, which the check on submitting catches.
  const [forma, setForma] = useState(() => ({
    name: plantilla?.name ?? '',
    area_id: plantilla?.area_id ?? areas[0]?.id,
    type: plantilla?.type ?? 'daily_operations',
    frequency: plantilla?.frequency ?? 'daily',
    due_time: plantilla?.due_time ?? '',
    minutos: `${plantilla?.estimated_duration_minutes ?? 30}`,
    description: plantilla?.description ?? '',
    requires_supervisor_approval: plantilla?.requires_supervisor_approval ?? false,
    is_active: plantilla?.is_active ?? true,
  }))
  // Takes just the fields that changed and leaves the others as they are in the latest state.
  const cambiar = (cambios: Partial<typeof forma>) => setForma((antes) => ({ ...antes, ...cambios }))

  async function enviar(): Promise<void> {
    // Takes out the fields that need a check or a conversion. `minutos` has to stay out of
    // `resto`, as it exists only in the form and is stored as estimated_duration_minutes.
    const { minutos, area_id, due_time, ...resto } = forma
    // Testing area_id here also narrows its type, so that below it is a definite string.
    if (!forma.name.trim() || !area_id) {
      avisar.error('Nombre y área son requeridos')
      return
    }
    // An empty time input gives '', which is stored as null for no limit, while '08:30' passes
    // unchanged. The typed minutes go through enteroO together with 30, the same figure a new
    // template starts with.
    const valores = {
      ...resto,
      area_id,
      due_time: due_time || null,
      estimated_duration_minutes: enteroO(30, minutos),
    }
    // Awaited before onFin, so a rejected save does not finish the dialog.
    await guardarConfiguracion('checklist_templates', plantilla, valores, 'Plantilla')
    onFin()
  }

  return (
    <DialogoFormulario
      titulo={plantilla ? 'Editar Plantilla' : 'Nueva Plantilla'}
      accion="Guardar"
      onEnviar={enviar}
      onCerrar={onCerrar}
      className="sm:grid-cols-2"
    >
      <Campo etiqueta="Nombre" className="sm:col-span-2">
        <Entrada
          autoFocus
          placeholder="Ej: Apertura de Cocina"
          value={forma.name}
          onChange={({ target }) => cambiar({ name: target.value })}
        />
      </Campo>
      <Campo etiqueta="Área" className="sm:col-span-2">
        <Selector
          valor={forma.area_id}
          onCambio={(area_id) => cambiar({ area_id })}
          opciones={areas.map(({ id, name, color }) => ({ valor: id, etiqueta: name, color }))}
          placeholder="Selecciona área"
        />
      </Campo>
      <Campo etiqueta="Tipo">
        <Selector valor={forma.type} onCambio={(type) => cambiar({ type })} opciones={TIPOS} />
      </Campo>
      <Campo etiqueta="Frecuencia">
        <Selector
          valor={forma.frequency}
          onCambio={(frequency) => cambiar({ frequency })}
          opciones={FRECUENCIAS}
        />
      </Campo>
      <Campo etiqueta="Hora límite (opcional)">
        <Entrada
          type="time"
          value={forma.due_time}
          onChange={({ target }) => cambiar({ due_time: target.value })}
        />
      </Campo>
      <Campo etiqueta="Duración estimada (minutos)">
        <Entrada
          type="number"
          inputMode="numeric"
          min={1}
          value={forma.minutos}
          onChange={({ target }) => cambiar({ minutos: target.value })}
        />
      </Campo>
      <Campo etiqueta="Descripción" className="sm:col-span-2">
        <AreaTexto
          placeholder="Descripción del checklist"
          value={forma.description}
          onChange={({ target }) => cambiar({ description: target.value })}
        />
      </Campo>
      <div className="divide-y sm:col-span-2">
        <RenglonInterruptor
          etiqueta="Requiere aprobación de supervisor"
          valor={forma.requires_supervisor_approval}
          onCambio={(requires_supervisor_approval) => cambiar({ requires_supervisor_approval })}
        />
        <RenglonInterruptor
          etiqueta="Plantilla activa"
          valor={forma.is_active}
          onCambio={(is_active) => cambiar({ is_active })}
        />
      </div>
    </DialogoFormulario>
  )
}
