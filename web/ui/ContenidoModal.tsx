import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'
import { useRegresoDelFoco } from '@/ui/useRegresoDelFoco.ts'

/** The panel of a dialog and the dimmed page behind it. */
export function ContenidoModal(props: ComponentProps<typeof Dialog.Content>) {
  return (
    <Dialog.Portal>
      <Panel {...props} />
    </Dialog.Portal>
  )
}

function Panel(props: ComponentProps<typeof Dialog.Content>) {
  const alCerrar = useRegresoDelFoco()
  return (
    <>
      <Dialog.Overlay className="fixed inset-0 z-50 bg-black/50 data-[state=open]:animate-aparecer" />
      <Dialog.Content onCloseAutoFocus={alCerrar} {...props} />
    </>
  )
}
