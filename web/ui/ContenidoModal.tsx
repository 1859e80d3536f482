import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'
import { useRegresoDelFoco } from '@/ui/useRegresoDelFoco.ts'

interface ContenidoModalProps extends ComponentProps<typeof Dialog.Content> {
  /** Whether a tap beside the panel leaves it open. */
  readonly firme?: boolean
  /** What the phone's back button does. */
  readonly onAtras: () => void
}

/**
 * The panel of a dialog and the dimmed page behind it. The panel itself gets the focus, unless a field asks for it with
 * `autoFocus`: the first control that happens to stand there would be framed as if it had been chosen.
 */
export function ContenidoModal(props: ContenidoModalProps) {
  return (
    <Dialog.Portal>
      <Panel {...props} />
    </Dialog.Portal>
  )
}

function enfocarPanel(evento: Event) {
  evento.preventDefault()
  if (!(evento.currentTarget instanceof HTMLElement)) return
  // Focused again: a dialog below this one has taken the focus from the field that had asked for it.
  const campo = evento.currentTarget.querySelector<HTMLElement>('[data-autofocus]')
  const destino = campo ?? evento.currentTarget
  destino.focus({ preventScroll: true })
}

/** A message that lies over the dialog can be closed without closing the dialog. */
function seguirAbierto(evento: Event) {
  if (evento.target instanceof Element && evento.target.closest('[data-sonner-toaster]'))
    evento.preventDefault()
}

function Panel({ firme, onAtras, ...props }: ContenidoModalProps) {
  useCerrarConAtras(onAtras)
  const alCerrar = useRegresoDelFoco()
  // The second half of a double tap on the button that opened the dialog falls beside it, and must not close it.
  const recienLlegado = useRecienLlegado(500)
  return (
    <>
      <Dialog.Overlay className="fixed inset-0 z-50 bg-black/50 data-[state=open]:animate-aparecer" />
      <Dialog.Content
        onOpenAutoFocus={enfocarPanel}
        onCloseAutoFocus={alCerrar}
        onInteractOutside={(evento) =>
          firme || recienLlegado ? evento.preventDefault() : seguirAbierto(evento)
        }
        {...props}
      />
    </>
  )
}
