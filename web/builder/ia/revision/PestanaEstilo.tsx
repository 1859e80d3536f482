/*
 * Shows why the style was chosen and lets the owner change the theme and the brand's sentence. The
 * values come from the revision and each edit goes back through `setRev` as a function of the
 * former revision, so the rest of it is kept.
 */
import { Sparkles } from 'lucide-react'
import { PanelEstiloSitio } from '@/builder/estilo/PanelEstiloSitio.tsx'
import type { ResultadoIA, RevisionIA } from '@/builder/ia/borrador/BorradorIA.ts'
import { CampoContado } from '@/builder/ia/revision/CampoContado.tsx'
import type { CambiarRevision } from '@/builder/ia/revision/EdicionIA.ts'

interface PestanaEstiloProps {
  readonly rev: RevisionIA
  readonly setRev: CambiarRevision
  /**
   * Read only for the explanation above the controls; what can be edited is in `rev`.
   */
  readonly resultado: ResultadoIA
}

/** How the site looks, and the sentence that goes with the restaurant's name. */
export function PestanaEstilo({ rev, setRev, resultado }: PestanaEstiloProps) {
  // With `||`, an empty reason also gives way to the detected style, and if neither has text the
  // note is not rendered.
  const porque = resultado.tema?.razon || resultado.marca?.estilo_detectado
  return (
    <div className="grid gap-6">
      {porque && (
        <p className="flex gap-2.5 rounded-xl bg-muted p-3 text-sm text-pretty">
          <Sparkles aria-hidden className="mt-0.5 size-4 shrink-0 text-enfasis" />
          <span>La IA eligió este estilo: {porque}</span>
        </p>
      )}
      <PanelEstiloSitio
        rotulo="Tema"
        sinTipografia
        consejo="El sitio ajusta un poco el tono para que se lea, pero conviene elegir un color con más contraste."
        tema={rev.tema}
        onCambiar={(tema) => setRev((antes) => ({ ...antes, tema }))}
      />
      <CampoContado
        etiqueta="Frase de tu marca"
        max={160}
        valor={rev.marca.tagline}
        onCambio={(tagline) => setRev((antes) => ({ ...antes, marca: { ...antes.marca, tagline } }))}
      />
    </div>
  )
}
