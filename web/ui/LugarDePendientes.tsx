/*
 * Offers a spot in a screen's bar for a pending notice, together with the form the notice takes
 * there. The form is an icon button, which opens a small panel with the full text and the two
 * choices.
 */
import { RotateCw } from 'lucide-react'
import { type AvisoPendienteProps, ofrecerLugar } from '@/ui/AvisoPendiente.tsx'
import { Button } from '@/ui/Button.tsx'
import { Emergente, EmergenteContenido, EmergenteDisparador } from '@/ui/Emergente.tsx'

/** Where a busy screen has what waits for a quiet moment: in its own bar, and over nothing that is pressed. */
export function LugarDePendientes() {
  // With `contents` the div has no box of its own, so what is put into it is laid out by the bar.
  // When `elemento` is null, that null is handed on in place of an offer.
  return (
    <div
      ref={(elemento) => ofrecerLugar(elemento && { elemento, Forma: PendienteEnBarra })}
      className="contents"
    />
  )
}

/**
 * The status holds the whole text unseen, for screen readers, while the bar shows just the icon.
 */
function PendienteEnBarra({ texto, accion, ocupado, onAccion, onDespues }: AvisoPendienteProps) {
  return (
    <Emergente>
      <span role="status" data-aviso-pendiente className="contents">
        <span className="sr-only">{texto}</span>
        <EmergenteDisparador asChild>
          <Button variant="outline" title={texto} className="text-enfasis max-md:px-2.5">
            <RotateCw aria-hidden />
            <span className="sr-only">{accion}</span>
          </Button>
        </EmergenteDisparador>
      </span>
      <EmergenteContenido className="grid gap-3">
        <p className="text-pretty">{texto}</p>
        <div className="flex flex-wrap gap-2">
          <Button ocupado={ocupado} onClick={onAccion}>
            {accion}
          </Button>
          <Button variant="ghost" onClick={onDespues}>
            Después
          </Button>
        </div>
      </EmergenteContenido>
    </Emergente>
  )
}
