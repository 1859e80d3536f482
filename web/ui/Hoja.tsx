import { Dialog } from 'radix-ui'
import type { ReactNode } from 'react'
import { ContenidoModal } from '@/ui/ContenidoModal.tsx'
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
      <ContenidoModal
        aria-describedby={undefined}
        className={unirClases(
          `fixed inset-y-0 right-0 z-50 flex w-full max-w-md flex-col bg-popover text-popover-foreground shadow-2xl
             outline-none data-[state=open]:animate-entrar`,
          className,
        )}
      >
        <Dialog.Title className="sr-only">{titulo}</Dialog.Title>
        {children}
      </ContenidoModal>
    </Dialog.Root>
  )
}

export const CerrarHoja = Dialog.Close
