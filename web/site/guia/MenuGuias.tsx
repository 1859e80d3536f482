/*
 * Lists the guides in a dialog and hands the chosen one to the caller. It keeps no state: the
 * caller decides whether it is open, and a guide about home delivery is listed only where delivery
 * is offered.
 */
import { seOfrece } from '@/core/empresa/seOfrece.ts'
import { haptic } from '@/core/movil/appMovil.ts'
import type { Guia } from '@/site/guia/Guia.ts'
import { GUIAS } from '@/site/guia/guias.ts'
import { Dialogo } from '@/ui/Dialogo.tsx'

interface MenuGuiasProps {
  readonly abierto: boolean
  /**
   * Serves both the dialog's own closing and the cancel button.
   */
  readonly onCerrar: () => void
  /**
   * Choosing does not call `onCerrar`; whoever receives the guide must close the menu, as
   * `empezar` does.
   */
  readonly onElegir: (guia: Guia) => void
}

/** What the visitor can be shown. */
export function MenuGuias({ abierto, onCerrar, onElegir }: MenuGuiasProps) {
  // The title is also the key of each entry, so two guides must not share one.
  return (
    <Dialogo abierto={abierto} onCambio={onCerrar} titulo="¿Qué quieres aprender?" ancho="chico">
      <ul className="sitio grid gap-3">
        {GUIAS.filter(({ deDomicilio }) => !deDomicilio || seOfrece('domicilio')).map((guia) => (
          <li key={guia.titulo}>
            <button
              type="button"
              onClick={() => {
                void haptic('light')
                onElegir(guia)
              }}
              className="sitio-tarjeta flex w-full items-center gap-4 p-4 text-left hover:border-enfasis"
            >
              <span className="sitio-icono shrink-0">
                <guia.icono aria-hidden className="size-6" strokeWidth={1.75} />
              </span>
              <span>
                <span className="block font-semibold">{guia.titulo}</span>
                <span className="text-sm text-muted-foreground">{guia.texto}</span>
              </span>
            </button>
          </li>
        ))}
      </ul>
      <button type="button" onClick={onCerrar} className="mt-3 min-h-11 w-full font-semibold">
        Cancelar
      </button>
    </Dialogo>
  )
}
