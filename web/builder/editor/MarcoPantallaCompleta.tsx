/*
 * Puts a header with the close button, the title and an optional toolbar above the content, in all
 * states of the editor.
 */
import { X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import type { ReactNode } from 'react'
import { PantallaCompleta } from '@/builder/marco/PantallaCompleta.tsx'
import { Button } from '@/ui/Button.tsx'

interface MarcoPantallaCompletaProps {
  readonly onCerrar: () => void
  /** It closes as soon as the last changes are stored. */
  readonly cerrando?: boolean
  /**
   * Left out while the editor loads or has failed, when there is no session to act on.
   */
  readonly barra?: ReactNode
  readonly children: ReactNode
}

/** The whole window for the editor. */
export function MarcoPantallaCompleta({ onCerrar, cerrando, barra, children }: MarcoPantallaCompletaProps) {
  // `Dialog.Title` works only inside a Radix dialog, which `PantallaCompleta` has to provide. On
  // narrow windows it is hidden visually but not removed, since it names the dialog.
  return (
    <PantallaCompleta
      onCerrar={onCerrar}
      cabecera={
        <header className="flex min-h-14 shrink-0 items-center gap-2 border-b bg-card px-2 py-1.5 sm:px-3">
          <Button variant="ghost" ocupado={cerrando} onClick={onCerrar} className="px-3">
            {!cerrando && <X aria-hidden />}
            Cerrar
          </Button>
          <Dialog.Title className="truncate text-sm font-semibold max-md:sr-only">
            Editor del sitio web
          </Dialog.Title>
          {barra}
        </header>
      }
    >
      {children}
    </PantallaCompleta>
  )
}
