import { CircleCheckBig, TriangleAlert } from 'lucide-react'
import { pideFotos } from '@/admin/checklists/evidencia.ts'
import type { Tarea } from '@/admin/misChecklists/avance.ts'
import { Insignia } from '@/ui/Insignia.tsx'

interface TextoDeTareaProps {
  readonly tarea: Tarea
  readonly numero: number
  readonly de: number
  readonly hecha: boolean
}

/** What is to be done, and what evidence it needs. */
export function TextoDeTarea({ tarea, numero, de, hecha }: TextoDeTareaProps) {
  const { title, description, instructions, evidence_type, min_photos, max_photos } = tarea
  const conFotos = pideFotos(evidence_type)
  return (
    <section className="grid gap-2.5">
      <p className="flex flex-wrap items-center gap-2 text-sm text-muted-foreground">
        <span className="tabular-nums">
          Tarea {numero} de {de}
        </span>
        {tarea.is_critical && <TriangleAlert aria-hidden className="size-4 text-destructive" />}
        {hecha && (
          <span className="flex items-center gap-1 font-medium text-success">
            <CircleCheckBig aria-hidden className="size-4" /> Completada
          </span>
        )}
      </p>
      <h3 className="text-lg/tight font-semibold text-balance wrap-break-word">{title}</h3>
      {description && <p className="text-sm text-muted-foreground">{description}</p>}
      {instructions && (
        <div className="rounded-lg bg-muted px-3.5 py-3 text-sm">
          <p className="font-medium">Instrucciones:</p>
          <p className="mt-0.5 whitespace-pre-line">{instructions}</p>
        </div>
      )}
      {(conFotos || tarea.requires_notes || tarea.is_critical) && (
        <p className="flex flex-wrap gap-1.5">
          {conFotos && (
            <Insignia>
              {min_photos}-{max_photos} foto(s)
            </Insignia>
          )}
          {tarea.requires_notes && <Insignia>Notas requeridas</Insignia>}
          {tarea.is_critical && <Insignia tono="peligro">Crítica</Insignia>}
        </p>
      )}
    </section>
  )
}
