/*
 * Reads what was recorded for one assignment and shows it as a list of reports, one per task done.
 * The viewer holds the only state, the link of the photo being enlarged; each Reporte receives its
 * setter and calls it when a photo is pressed. The enlarged photo is a second dialog inside the
 * first.
 */
import { Camera, FileText } from 'lucide-react'
import { useState } from 'react'
import { leerEvidencia, type TareaHecha } from '@/admin/checklists/asignaciones/leerEvidencia.ts'
import { pideFotos, pideTexto } from '@/admin/checklists/evidencia.ts'
import { fechaCorta, fechaYHora } from '@/admin/checklists/fechas.ts'
import type { Asignacion } from '@/admin/checklists/leerChecklists.ts'
import { PuntoDeArea } from '@/admin/checklists/PuntoDeArea.tsx'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { Cargando } from '@/ui/Cargando.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface EvidenceViewerProps {
  readonly asignacion: Asignacion
  readonly responsable: string | undefined
  readonly sucursal: string
  readonly onCerrar: () => void
}

/** What somebody has done of a checklist, with notes and photos. */
export function EvidenceViewer({ asignacion, responsable, sucursal, onCerrar }: EvidenceViewerProps) {
  const { id, template, due_date, completed_at } = asignacion
  // The link of the enlarged photo, or null when none is. Closing the photo resets only this, so
  // the evidence behind it stays open.
  const [ampliada, setAmpliada] = useState<string | null>(null)
  const { datos, falla } = useLectura({
    clave: ['evidencia', id, sucursal],
    leer: () => leerEvidencia(id, sucursal),
  })
  // Undefined and empty data mean different things: no data and no failure shows the spinner, an
  // empty array shows the text that nothing was recorded. After a failure the notice appears, and
  // rows that are already there are still drawn. The description gets its completion part only if
  // completed_at is set, so an unfinished assignment shows just the person and the due date.
  return (
    <Dialogo
      abierto
      ancho="grande"
      onCambio={onCerrar}
      titulo={
        <span className="flex items-center gap-2.5">
          <PuntoDeArea color={template.area?.color} />
          Evidencia: {template.name || 'Sin nombre'}
        </span>
      }
      descripcion={[
        responsable || 'Usuario',
        fechaCorta(due_date),
        ...(completed_at ? [`Completado: ${fechaYHora(completed_at)}`] : []),
      ].join(' · ')}
    >
      <AvisoDeLectura falla={falla} />
      {!datos && !falla && <Cargando />}
      {datos?.length === 0 && (
        <p className="py-10 text-center text-sm text-muted-foreground">
          No hay evidencia registrada para esta asignación
        </p>
      )}
      <ul className="grid grid-cols-[minmax(0,1fr)] gap-3">
        {datos?.map((hecha) => (
          <li key={hecha.id} className="grid gap-2 rounded-xl border p-4">
            <Reporte hecha={hecha} onAmpliar={setAmpliada} />
          </li>
        ))}
      </ul>
      {ampliada && (
        <Dialogo abierto ancho="grande" titulo="Foto" tituloOculto onCambio={() => setAmpliada(null)}>
          <img src={ampliada} alt="Evidencia" className="mx-auto max-h-[80dvh] pt-5" />
        </Dialogo>
      )}
    </Dialogo>
  )
}

interface ReporteProps {
  readonly hecha: TareaHecha
  /**
   * Gets a photo's link, and is called only when there is one.
   */
  readonly onAmpliar: (enlace: string) => void
}

/**
 * Draws one task's result. The task itself may be missing, in which case the icons for the
 * evidence it asks for are left out and the title reads 'Tarea'; the result, notes and photos are
 * shown all the same.
 */
function Reporte({ hecha, onAmpliar }: ReporteProps) {
  const { tarea, is_compliant, completed_at, value_recorded, notes, fotos } = hecha
  // A recorded value, notes and photos each appear only if present, and notes keep their line
  // breaks. A photo without a link keeps its place in the grid, but its button is disabled. Photos
  // are numbered from 1 for screen readers, so lugar 0 reads "Foto 1". The "En vivo" label lies
  // over the button and ignores the pointer, so that a tap on it still enlarges the photo.
  return (
    <>
      <p className="flex flex-wrap items-center gap-2">
        {tarea && pideFotos(tarea.evidence_type) && <Camera aria-hidden className="size-4" />}
        {tarea && pideTexto(tarea.evidence_type) && <FileText aria-hidden className="size-4" />}
        <span className="font-medium wrap-break-word">{tarea?.title || 'Tarea'}</span>
        <Insignia tono={is_compliant ? 'exito' : 'peligro'}>
          {is_compliant ? 'Conforme' : 'No Conforme'}
        </Insignia>
        <span className="text-sm text-muted-foreground sm:ml-auto">{fechaYHora(completed_at)}</span>
      </p>
      {value_recorded && (
        <p className="text-sm">
          <span className="text-muted-foreground">Valor registrado:</span> {value_recorded}
        </p>
      )}
      {notes && (
        <p className="text-sm wrap-break-word whitespace-pre-line">
          <span className="text-muted-foreground">Notas:</span> {notes}
        </p>
      )}
      {fotos.length > 0 && (
        <>
          <p className="text-sm text-muted-foreground">Fotos ({fotos.length}):</p>
          <ul className="grid grid-cols-3 gap-2 sm:grid-cols-5">
            {fotos.map(({ id, enlace, is_live_photo }, lugar) => (
              <li key={id} className="relative aspect-square overflow-hidden rounded-lg border bg-muted">
                <button
                  type="button"
                  disabled={!enlace}
                  onClick={() => enlace && onAmpliar(enlace)}
                  className="size-full"
                >
                  <img src={enlace} alt={`Foto ${lugar + 1}`} className="size-full object-cover" />
                </button>
                {is_live_photo && (
                  <span className="pointer-events-none absolute bottom-1 left-1 rounded-full bg-card px-2 py-0.5 text-xs font-medium">
                    En vivo
                  </span>
                )}
              </li>
            ))}
          </ul>
        </>
      )}
    </>
  )
}
