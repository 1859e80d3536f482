import { ThumbsUp, TriangleAlert } from 'lucide-react'
import type { Dispatch, SetStateAction } from 'react'
import { pideFotos, pideTexto } from '@/admin/checklists/evidencia.ts'
import type { Tarea } from '@/admin/misChecklists/avance.ts'
import { type Borrador, exigeNotas } from '@/admin/misChecklists/Borrador.ts'
import { FotosDeTarea } from '@/admin/misChecklists/FotosDeTarea.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { ConjuntoCampos } from '@/ui/ConjuntoCampos.tsx'
import { AreaTexto } from '@/ui/Entrada.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface InformeDeTareaProps {
  readonly tarea: Tarea
  readonly borrador: Borrador
  readonly onCambio: Dispatch<SetStateAction<Borrador>>
  readonly disabled: boolean
}

const respuestas = [
  {
    problema: false,
    etiqueta: 'Todo bien',
    icono: ThumbsUp,
    elegida: 'border-success bg-success/12 text-success',
  },
  {
    problema: true,
    etiqueta: 'Hay un problema',
    icono: TriangleAlert,
    elegida: 'border-destructive bg-destructive/12 text-destructive',
  },
]

/** What somebody reports about a task: its photos, whether all was well, and notes. */
export function InformeDeTarea({ tarea, borrador, onCambio, disabled }: InformeDeTareaProps) {
  const { problema, notas } = borrador
  const obligatorias = exigeNotas(tarea, borrador)
  return (
    <ConjuntoCampos disabled={disabled} className="grid min-w-0 gap-5">
      {pideFotos(tarea.evidence_type) && (
        <FotosDeTarea tarea={tarea} borrador={borrador} onCambio={onCambio} />
      )}
      <fieldset aria-label="Resultado" className="grid min-w-0 grid-cols-2 gap-2">
        {respuestas.map(({ problema: suyo, etiqueta, icono: Icono, elegida }) => (
          <button
            key={etiqueta}
            type="button"
            aria-pressed={problema === suyo}
            onClick={() => onCambio((antes) => ({ ...antes, problema: suyo }))}
            className={unirClases(
              'flex min-h-14 items-center justify-center gap-2 rounded-xl border-2 px-2 text-sm font-medium select-none',
              problema === suyo ? elegida : 'bg-card text-muted-foreground hover:bg-accent',
            )}
          >
            <Icono aria-hidden className="size-5 shrink-0" />
            {etiqueta}
          </button>
        ))}
      </fieldset>
      {(obligatorias || pideTexto(tarea.evidence_type)) && (
        <Campo etiqueta={`${problema ? '¿Qué problema encontraste?' : 'Notas'}${obligatorias ? ' *' : ''}`}>
          <AreaTexto
            // On a phone it appears below the edge, and nobody would know what else is wanted.
            autoFocus={problema}
            placeholder="Escribe tus observaciones..."
            value={notas}
            onChange={({ target }) => onCambio((antes) => ({ ...antes, notas: target.value }))}
          />
        </Campo>
      )}
    </ConjuntoCampos>
  )
}
