/*
 * Shows a checklist in a dialog, one task at a time, with the progress above and the buttons to
 * move on below. Place, draft and saving live in `useAsistente`; this code reads them and passes
 * its actions to the buttons. A task that is not done yet shows its report form, and a done one
 * only its text. `Seguir` picks the main button from the state of the task and of the whole
 * checklist.
 */
import { ClipboardList } from 'lucide-react'
import { PuntoDeArea } from '@/admin/checklists/PuntoDeArea.tsx'
import type { ChecklistAbierto } from '@/admin/misChecklists/abrirChecklist.ts'
import { InformeDeTarea } from '@/admin/misChecklists/InformeDeTarea.tsx'
import { TextoDeTarea } from '@/admin/misChecklists/TextoDeTarea.tsx'
import { useAsistente } from '@/admin/misChecklists/useAsistente.ts'
import { BarraAvance } from '@/ui/BarraAvance.tsx'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

interface AsistenteChecklistProps {
  readonly abierto: ChecklistAbierto
  readonly usuario: string
  readonly sucursal: string
  readonly onCerrar: () => void
}

/** Leads through the tasks of a checklist, one after the other. */
export function AsistenteChecklist({ abierto, usuario, sucursal, onCerrar }: AsistenteChecklistProps) {
  const { checklist, tareas } = abierto
  // The end of the checklist and the closing of the dialog take the same way out, `onCerrar`.
  const asistente = useAsistente({ abierto, usuario, sucursal, onFinal: onCerrar })
  // `tarea` is missing when there is nothing to show: the footer then goes away and an empty state
  // takes the place of the task.
  const { tarea, lugar, hecha, hechas, guardando, borrador } = asistente
  // Otherwise a double tap on "Completar y Siguiente" would complete the next task too, unread.
  const recienLlegada = useRecienLlegado(500, `${lugar}`)

  // Closing is ignored while something is being saved. Progress is a percentage, so 3 of 4 tasks
  // give 75, and an empty list gives 0 instead of dividing by zero. The key on the task's id
  // mounts its fields anew for each task, so none of their own state carries over to the next.
  return (
    <Dialogo
      abierto
      firme
      escrito={asistente.porGuardar || undefined}
      onCambio={() => !guardando && onCerrar()}
      titulo={
        <span className="flex items-center gap-2.5">
          <PuntoDeArea color={checklist.template?.area?.color} />
          {checklist.template?.name}
        </span>
      }
      pie={
        tarea && (
          <div className="flex w-full gap-2">
            {lugar > 0 && (
              <Button
                variant="outline"
                size="lg"
                disabled={guardando || borrador.preparando}
                onClick={() => asistente.ir(lugar - 1)}
              >
                Anterior
              </Button>
            )}
            <Seguir asistente={asistente} disabled={recienLlegada || borrador.preparando} />
          </div>
        )
      }
    >
      <div className="mb-4 grid gap-2">
        <p className="flex justify-between text-sm">
          <span className="text-muted-foreground">Progreso</span>
          <span className="font-medium tabular-nums">
            {hechas}/{tareas.length} tareas
          </span>
        </p>
        <BarraAvance valor={tareas.length ? (hechas / tareas.length) * 100 : 0} />
      </div>
      {tarea ? (
        <div key={tarea.id} className="grid grid-cols-[minmax(0,1fr)] gap-5">
          <TextoDeTarea tarea={tarea} numero={lugar + 1} de={tareas.length} hecha={hecha} />
          {!hecha && (
            <InformeDeTarea
              tarea={tarea}
              borrador={borrador}
              onCambio={asistente.setBorrador}
              disabled={guardando}
            />
          )}
        </div>
      ) : (
        <EstadoVacio icono={ClipboardList} titulo="Este checklist aún no tiene tareas" />
      )}
    </Dialogo>
  )
}

interface SeguirProps {
  readonly asistente: ReturnType<typeof useAsistente>
  /**
   * For a task that has just appeared or a photo still being prepared; saving shows through
   * `ocupado`.
   */
  readonly disabled: boolean
}

/**
 * Shared by both buttons, so the main one keeps its width and place when its words change.
 */
const ANCHO = 'min-w-0 flex-1 px-3 sm:ml-auto sm:max-w-64'

/**
 * A done task that is not the last only needs a step forward, and nothing is stored. A last task
 * that is done while others are open gets no button here, and "Anterior" leads back to them.
 */
function Seguir({ asistente, disabled }: SeguirProps) {
  const { hecha, esUltima, todas, guardando, lugar, ir, completar, finalizar } = asistente
  if (hecha && !esUltima) {
    return (
      <Button size="lg" disabled={disabled} onClick={() => ir(lugar + 1)} className={ANCHO}>
        Siguiente
      </Button>
    )
  }
  // Every task is stored, but the checklist could not be ended.
  if (hecha && !todas) return null
  // From here on a done task is also the last, with all others done, so its button ends the
  // checklist. A task still open is completed first, even where the last one already reads
  // "Finalizar Checklist".
  const accion = esUltima ? 'Finalizar Checklist' : 'Completar y Siguiente'
  return (
    <Button
      size="lg"
      ocupado={guardando}
      disabled={disabled}
      onClick={hecha ? finalizar : completar}
      className={ANCHO}
    >
      {guardando ? 'Guardando...' : accion}
    </Button>
  )
}
