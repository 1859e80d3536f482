/*
 * Lets a manager create or change one task of a checklist template. The task is turned into a form
 * once, with its photo figures held as text, and the fields write their changes into that one
 * state. Sending turns the form back into values: either a message comes back and the dialog stays
 * as it is, or the values are completed to a row, handed to guardarConfiguracion, and onFin is
 * called.
 */
import { useState } from 'react'
import { EVIDENCIAS } from '@/admin/checklists/configuracion/etiquetas.ts'
import { type FormaTarea, formaDeTarea, valoresDeTarea } from '@/admin/checklists/configuracion/FormaTarea.ts'
import { guardarConfiguracion } from '@/admin/checklists/configuracion/guardarConfiguracion.ts'
import { pideFotos } from '@/admin/checklists/evidencia.ts'
import type { Tarea } from '@/admin/checklists/leerChecklists.ts'
import { RenglonInterruptor } from '@/menu/editor/RenglonInterruptor.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'
import { AreaTexto, Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface DialogoTareaProps {
  /** Null makes a new one. */
  readonly tarea: Tarea | null
  /**
   * Stored as template_id for new and changed tasks alike, so it must be the id of the template
   * that the task belongs to.
   */
  readonly plantilla: string
  /** The place of a new task: after all others. */
  readonly lugar: number
  /**
   * Called once the attempt to store has come back, but not when the form itself is refused.
   */
  readonly onFin: () => void
  readonly onCerrar: () => void
}

export function DialogoTarea({ tarea, plantilla, lugar, onFin, onCerrar }: DialogoTareaProps) {
  // The function runs on the first render only, so another task given to a dialog that is already
  // mounted would not refill the fields. A new task starts without evidence, with live photos and
  // with 1 to 3 of them.
  const [forma, setForma] = useState(() => formaDeTarea(tarea))
  // Merges into the latest state, so two changes before the next render both count, and a field
  // names only its own value.
  const cambiar = (cambios: Partial<FormaTarea>) => setForma((antes) => ({ ...antes, ...cambios }))

  async function enviar(): Promise<void> {
    // With photos required, a minimum of "4" and a maximum of "2" come back as falta; without
    // evidence the same figures are stored as 4 and 4. An empty minimum counts as 1, an empty
    // maximum as 3.
    const { falta, valores } = valoresDeTarea(forma)
    if (!valores) {
      avisar.error(falta)
      return
    }
    // A changed task keeps its place, even place 0, because ?? falls back to lugar only where
    // there is none.
    const fila = { ...valores, template_id: plantilla, order_index: tarea?.order_index ?? lugar }
    // It shows the notice of success or failure itself and returns neither, so onFin follows a row
    // that was turned down too.
    await guardarConfiguracion('checklist_tasks', tarea, fila, 'Tarea')
    onFin()
  }

  // The photo fields come and go with the kind of evidence, but their values stay in forma:
  // whoever picks photos again finds the figures typed before.
  return (
    <DialogoFormulario
      titulo={tarea ? 'Editar Tarea' : 'Nueva Tarea'}
      accion="Guardar"
      onEnviar={enviar}
      onCerrar={onCerrar}
      className="grid-cols-2"
    >
      <Campo etiqueta="Título" className="col-span-2">
        <Entrada
          autoFocus
          placeholder="Ej: Verificar temperatura del refrigerador"
          value={forma.title}
          onChange={({ target }) => cambiar({ title: target.value })}
        />
      </Campo>
      <Campo etiqueta="Descripción" className="col-span-2">
        <Entrada
          placeholder="Descripción breve de la tarea"
          value={forma.description}
          onChange={({ target }) => cambiar({ description: target.value })}
        />
      </Campo>
      <Campo etiqueta="Instrucciones detalladas" className="col-span-2">
        <AreaTexto
          rows={3}
          placeholder="Pasos detallados para realizar la tarea"
          value={forma.instructions}
          onChange={({ target }) => cambiar({ instructions: target.value })}
        />
      </Campo>
      <Campo etiqueta="Tipo de evidencia" className="col-span-2 sm:col-span-1">
        <Selector
          valor={forma.evidence_type}
          onCambio={(evidence_type) => cambiar({ evidence_type })}
          opciones={EVIDENCIAS}
        />
      </Campo>
      <Campo etiqueta="Valor esperado (opcional)" className="col-span-2 sm:col-span-1">
        <Entrada
          placeholder="Ej: Temperatura < 5°C"
          value={forma.expected_value}
          onChange={({ target }) => cambiar({ expected_value: target.value })}
        />
      </Campo>
      {pideFotos(forma.evidence_type) && (
        <>
          <div className="col-span-2">
            <RenglonInterruptor
              etiqueta="Solo foto en el momento (sin galería)"
              valor={forma.photo_must_be_live}
              onCambio={(photo_must_be_live) => cambiar({ photo_must_be_live })}
            />
          </div>
          <Campo etiqueta="Mín. fotos">
            <Entrada
              type="number"
              inputMode="numeric"
              min={1}
              max={5}
              value={forma.min}
              onChange={({ target }) => cambiar({ min: target.value })}
            />
          </Campo>
          <Campo etiqueta="Máx. fotos">
            <Entrada
              type="number"
              inputMode="numeric"
              min={1}
              max={10}
              value={forma.max}
              onChange={({ target }) => cambiar({ max: target.value })}
            />
          </Campo>
        </>
      )}
      <div className="col-span-2 divide-y">
        <RenglonInterruptor
          etiqueta="Requiere notas adicionales"
          valor={forma.requires_notes}
          onCambio={(requires_notes) => cambiar({ requires_notes })}
        />
        <RenglonInterruptor
          etiqueta="Tarea crítica (obligatoria)"
          valor={forma.is_critical}
          onCambio={(is_critical) => cambiar({ is_critical })}
        />
      </div>
    </DialogoFormulario>
  )
}
