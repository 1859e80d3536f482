import { Dialog } from 'radix-ui'
import type { ReactNode } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

interface HojaProps {
  readonly abierta: boolean
  readonly onCambio: (abierta: boolean) => void
  /** Read to screen readers; the sheet shows its own heading when it needs one. */
  readonly titulo: string
  readonly className?: string
  readonly children: ReactNode
}

/** A panel that slides in from the right edge. */
export function Hoja({ abierta, onCambio, titulo, className, children }: HojaProps) {
  return (
    <Dialog.Root open={abierta} onOpenChange={onCambio}>
      <Dialog.Portal>
        <Dialog.Overlay className="fixed inset-0 z-50 bg-black/50 data-[state=open]:animate-aparecer" />
        <Dialog.Content
          aria-describedby={undefined}
          className={unirClases(
            `fixed inset-y-0 right-0 z-50 flex w-full max-w-md flex-col bg-popover text-popover-foreground shadow-2xl
             outline-none data-[state=open]:animate-entrar`,
            className,
          )}
        >
          <Dialog.Title className="sr-only">{titulo}</Dialog.Title>
          {children}
        </Dialog.Content>
      </Dialog.Portal>
    </Dialog.Root>
  )
}

export const CerrarHoja = Dialog.Close
