/*
 * Lays out the review: the editor with its four tabs on one side and a live preview on the other.
 * Both sides read the same `rev`; the tabs change it through `setRev`, and once the parent passes
 * the new revision down, the preview follows. Nothing of the site is kept here; the only state is
 * which device the preview imitates. The tips are read from the generated result and cannot be
 * edited.
 */
import { Lightbulb, Monitor, Smartphone } from 'lucide-react'
import { useState } from 'react'
import { GrupoOpciones } from '@/builder/controles/GrupoOpciones.tsx'
import type { ResultadoIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import type { CambiarRevision } from '@/builder/ia/revision/EdicionIA.ts'
import { PestanaEstilo } from '@/builder/ia/revision/PestanaEstilo.tsx'
import { PestanaSecciones } from '@/builder/ia/revision/PestanaSecciones.tsx'
import { PestanaTextos } from '@/builder/ia/revision/PestanaTextos.tsx'
import { VistaPreviaRevision } from '@/builder/ia/revision/VistaPreviaRevision.tsx'
import type { FotoBorrador } from '@/builder/secciones/FotoBorrador.ts'
import type { ResolverImagen } from '@/site/documento/imagenSitio.ts'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface RevisionSitioProps {
  readonly rev: RevisionIA
  readonly setRev: CambiarRevision
  /**
   * Supplies what the AI said about its work, namely the reason for the style and the notes for
   * the owner. The texts and sections on screen come from `rev`, which may have moved on since.
   */
  readonly resultado: ResultadoIA
  /**
   * For the section editor, whereas `resolverImagen` serves the preview; the two sides get at
   * pictures separately.
   */
  readonly fotos: readonly FotoBorrador[]
  readonly resolverImagen: ResolverImagen
  /**
   * Passed through to the sections tab, which calls it with the id of the open section. The new
   * section is expected back through `rev`, as the tab does not use the promise's value itself.
   */
  readonly onRegenerar: (id: string, instrucciones: string) => Promise<unknown>
  readonly puedeRegenerar: boolean
}

/**
 * `as const` keeps each `valor` a literal, so that the choices fit the two values the state below
 * allows. The names are for people and stay in Spanish, and the icons are hidden from screen
 * readers.
 */
const DISPOSITIVOS = [
  { valor: 'escritorio', nombre: 'Computadora', contenido: <Monitor aria-hidden className="size-5" /> },
  { valor: 'celular', nombre: 'Celular', contenido: <Smartphone aria-hidden className="size-5" /> },
] as const

/** The generated site as its owner changes it, beside how it will look. */
export function RevisionSitio({
  rev,
  setRev,
  resultado,
  fotos,
  resolverImagen,
  onRegenerar,
  puedeRegenerar,
}: RevisionSitioProps) {
  // Affects just the preview, so switching devices does not touch the revision or cause a save.
  const [dispositivo, setDispositivo] = useState<'escritorio' | 'celular'>('escritorio')
  // Decides both the frame and the width the site is laid out for, and the two have to agree. The
  // phone frame is at most 390 pixels wide with a border of 10 on each side, which leaves 390 − 2
  // × 10 = 370, the `ancho` passed to the preview. Whoever changes the frame or its border must
  // change that number too. On the computer setting the site is laid out for 1280 pixels, whatever
  // room the panel has.
  const enCelular = dispositivo === 'celular'
  return (
    // On a phone both share the window, so that the site is in sight while it changes; one that lies on its side scrolls.
    <div className="flex h-full min-h-0 flex-col max-lg:overflow-y-auto lg:flex-row">
      <section
        aria-label="Editor del sitio"
        className="flex min-h-72 shrink-0 flex-col max-lg:h-1/2 max-lg:border-b lg:w-[400px] lg:border-r"
      >
        <Pestanas defaultValue="estilo" className="flex min-h-0 flex-1 flex-col">
          <ListaPestanas className="shrink-0 px-2">
            <Pestana value="estilo">Estilo</Pestana>
            <Pestana value="secciones">Secciones</Pestana>
            <Pestana value="textos">Textos</Pestana>
            <Pestana value="consejos">Consejos</Pestana>
          </ListaPestanas>
          <div className="min-h-0 flex-1 overflow-y-auto px-4 pb-8">
            <PanelPestana value="estilo">
              <PestanaEstilo rev={rev} setRev={setRev} resultado={resultado} />
            </PanelPestana>
            <PanelPestana value="secciones">
              <PestanaSecciones
                secciones={rev.secciones}
                setRev={setRev}
                fotos={fotos}
                onRegenerar={onRegenerar}
                puedeRegenerar={puedeRegenerar}
              />
            </PanelPestana>
            <PanelPestana value="textos">
              <PestanaTextos contenido={rev.contenido} setRev={setRev} />
            </PanelPestana>
            <PanelPestana value="consejos">
              <PestanaConsejos notas={resultado.notas_para_dueno ?? []} />
            </PanelPestana>
          </div>
        </Pestanas>
      </section>
      <section
        aria-label="Vista previa"
        className="flex min-w-0 flex-1 flex-col gap-2 bg-muted p-2 sm:gap-3 sm:p-4"
      >
        <div className="flex items-center justify-between gap-3">
          <p className="text-sm text-muted-foreground">Vista previa · así se verá tu sitio</p>
          <GrupoOpciones
            etiqueta="Dispositivo"
            valor={dispositivo}
            onCambio={setDispositivo}
            opciones={DISPOSITIVOS}
            className="flex rounded-lg border bg-card"
            claseOpcion="grid size-11 place-items-center rounded-lg text-muted-foreground hover:text-foreground data-[state=checked]:bg-accent data-[state=checked]:text-foreground"
          />
        </div>
        <div
          className={unirClases(
            'mx-auto min-h-60 w-full flex-1 overflow-hidden rounded-xl border bg-card',
            enCelular && 'max-w-[390px] rounded-[2.5rem] border-10 border-slate',
          )}
        >
          <VistaPreviaRevision
            revision={rev}
            resolverImagen={resolverImagen}
            ancho={enCelular ? 370 : 1280}
          />
        </div>
      </section>
    </div>
  )
}

/**
 * Gets an empty list when the result has no notes, since the caller replaces a missing field with
 * `[]`.
 */
function PestanaConsejos({ notas }: { readonly notas: readonly string[] }) {
  // An empty list gets a sentence of its own, so that the tab does not look broken.
  if (notas.length === 0) return <p className="text-muted-foreground">La IA no dejó consejos esta vez.</p>
  return (
    <ul className="grid gap-3">
      {notas.map((nota) => (
        <li key={nota} className="flex gap-3 rounded-xl border p-3 text-sm text-pretty">
          <Lightbulb aria-hidden className="mt-0.5 size-4 shrink-0 text-enfasis" />
          {nota}
        </li>
      ))}
    </ul>
  )
}
