/*
 * Shows the branch's assignments in four tabs by state, each row a TarjetaAsignacion with the name
 * of the person it belongs to. PestanasPorEstado does the sorting and counting; this component
 * supplies the groups, the texts and the row. Older finished ones follow below the list of the
 * completed tab.
 */
import { Plus } from 'lucide-react'
import type { Abierto } from '@/admin/checklists/Abierto.ts'
import { CompletadosAnteriores } from '@/admin/checklists/asignaciones/CompletadosAnteriores.tsx'
import { TarjetaAsignacion } from '@/admin/checklists/asignaciones/TarjetaAsignacion.tsx'
import { GRUPOS_DE_ASIGNACIONES } from '@/admin/checklists/grupos.ts'
import type { Asignacion, Checklists } from '@/admin/checklists/leerChecklists.ts'
import { PestanasPorEstado } from '@/admin/checklists/PestanasPorEstado.tsx'
import { Button } from '@/ui/Button.tsx'

interface AsignacionesChecklistsProps {
  readonly checklists: Checklists
  /**
   * Null hides the button for a new assignment; the value is also handed on to each card.
   */
  readonly administrador: string | null
  readonly onAbrir: (dialogo: Abierto) => void
  readonly onCambio: () => void
}

/**
 * The order here is the order of the tabs. `as const` keeps each valor a literal, so that it can
 * be checked against the keys of the groups; as plain strings they would not fit.
 */
const pestanas = [
  { valor: 'pending', etiqueta: 'Pendientes', vacio: 'No hay asignaciones pendientes' },
  { valor: 'in_progress', etiqueta: 'En Progreso', vacio: 'No hay asignaciones en progreso' },
  { valor: 'pending_approval', etiqueta: 'Por aprobar', vacio: 'No hay checklists por aprobar' },
  { valor: 'completed', etiqueta: 'Completados', vacio: 'No hay asignaciones completadas' },
] as const

/** Who has to do which checklist, by how far it is. */
export function AsignacionesChecklists({
  checklists: { asignaciones, nombres },
  ...resto
}: AsignacionesChecklistsProps) {
  // One function draws the rows of the tabs and the older ones in the footer, so both get the same
  // names and callbacks.
  const tarjeta = (asignacion: Asignacion) => (
    <TarjetaAsignacion asignacion={asignacion} responsable={nombres.get(asignacion.assigned_to)} {...resto} />
  )
  return (
    <>
      <h2 className="mb-3 font-semibold">Asignaciones de Checklist</h2>
      <PestanasPorEstado
        lista={asignaciones}
        grupos={GRUPOS_DE_ASIGNACIONES}
        pestanas={pestanas}
        boton={
          resto.administrador && (
            <Button onClick={() => resto.onAbrir({ tipo: 'asignar' })}>
              <Plus aria-hidden />
              Nueva Asignación
            </Button>
          )
        }
        pie={{ completed: <CompletadosAnteriores>{tarjeta}</CompletadosAnteriores> }}
      >
        {tarjeta}
      </PestanasPorEstado>
    </>
  )
}
