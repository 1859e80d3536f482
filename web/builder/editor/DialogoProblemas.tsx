/*
 * Shows the problems that validation found as a list of buttons. It has no state of its own: it is
 * open exactly while problemas has entries, so onCerrar must empty that list for it to close.
 */
import { TriangleAlert } from 'lucide-react'
import type { ProblemaSitio } from '@/builder/documento/validarSitio.ts'
import { Button } from '@/ui/Button.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'

interface DialogoProblemasProps {
  /**
   * Section and text together form the key, so the same text may appear for different sections but
   * not twice for one.
   */
  readonly problemas: readonly ProblemaSitio[]
  readonly onCerrar: () => void
  readonly onElegir: (seccionId: string) => void
}

/** What keeps the site from being published, each a way to its section. */
export function DialogoProblemas({ problemas, onCerrar, onElegir }: DialogoProblemasProps) {
  return (
    <Dialogo
      abierto={problemas.length > 0}
      onCambio={onCerrar}
      titulo="Antes de publicar, revisa esto"
      descripcion="Toca un punto para ir a la sección."
      pie={<Button onClick={onCerrar}>Entendido</Button>}
    >
      <ul className="grid gap-1.5 pt-1">
        {problemas.map(({ seccionId, texto }) => (
          <li key={`${seccionId} ${texto}`}>
            <button
              type="button"
              onClick={() => {
                onCerrar()
                // A problem without a section id only closes the dialog, leaving the current
                // selection alone.
                if (seccionId) onElegir(seccionId)
              }}
              className="flex min-h-11 w-full items-center gap-2.5 rounded-lg border px-3 py-2 text-left text-sm hover:bg-accent"
            >
              <TriangleAlert aria-hidden className="size-4 shrink-0 text-warning" />
              {texto}
            </button>
          </li>
        ))}
      </ul>
    </Dialogo>
  )
}
