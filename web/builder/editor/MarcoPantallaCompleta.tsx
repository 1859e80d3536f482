import { X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import type { ReactNode } from 'react'
import { Button } from '@/ui/Button.tsx'
import { ContenidoModal } from '@/ui/ContenidoModal.tsx'

interface MarcoPantallaCompletaProps {
  readonly onCerrar: () => void
  /** It closes as soon as the last changes are stored. */
  readonly cerrando?: boolean
  readonly barra?: ReactNode
  readonly children: ReactNode
}

/** The whole window for the editor. Only its button and the phone's back button leave it. */
export function MarcoPantallaCompleta({ onCerrar, cerrando, barra, children }: MarcoPantallaCompletaProps) {
  return (
    <Dialog.Root open>
      <ContenidoModal
        firme
        onAtras={onCerrar}
        onEscapeKeyDown={(evento) => evento.preventDefault()}
        aria-describedby={undefined}
        className="fixed inset-0 z-50 flex flex-col bg-background text-foreground outline-none"
      >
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
        <div className="min-h-0 flex-1">{children}</div>
      </ContenidoModal>
    </Dialog.Root>
  )
}
