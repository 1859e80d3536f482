import { Dialog } from 'radix-ui'
import type { ReactNode } from 'react'
import { ContenidoModal } from '@/ui/ContenidoModal.tsx'

interface PantallaCompletaProps {
  readonly onCerrar: () => void
  /** Holds the title and the button that closes. */
  readonly cabecera: ReactNode
  readonly children: ReactNode
}

/** The whole window for work on a site. Only its button and the phone's back button leave it. */
export function PantallaCompleta({ onCerrar, cabecera, children }: PantallaCompletaProps) {
  return (
    <Dialog.Root open>
      <ContenidoModal
        firme
        data-con-cabecera
        onAtras={onCerrar}
        onEscapeKeyDown={(evento) => evento.preventDefault()}
        aria-describedby={undefined}
        className="fixed inset-0 z-50 flex flex-col bg-background text-foreground outline-none"
      >
        {cabecera}
        <div className="min-h-0 flex-1">{children}</div>
      </ContenidoModal>
    </Dialog.Root>
  )
}
