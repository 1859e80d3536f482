import { Dialog } from 'radix-ui'
import type { ReactNode } from 'react'
import { ContenidoModal } from '@/ui/ContenidoModal.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface HojaProps {
  readonly abierta: boolean
  readonly onCambio: (abierta: boolean) => void
  /** Read to screen readers; the sheet shows its own heading when it needs one. */
  readonly titulo: string
  /** The edge that the sheet comes from: "abajo" on phones, where the thumb is. */
  readonly lado?: 'derecha' | 'abajo'
  readonly className?: string
  readonly children: ReactNode
}

const lados = {
  derecha: 'inset-y-0 right-0 max-w-md data-[state=open]:animate-entrar',
  abajo: `inset-x-0 bottom-0 max-h-[92dvh] overflow-hidden rounded-t-2xl pb-[env(safe-area-inset-bottom)]
    data-[state=open]:animate-subir`,
}

/** A panel that slides in from an edge of the page. */
export function Hoja({ abierta, onCambio, titulo, lado = 'derecha', className, children }: HojaProps) {
  return (
    <Dialog.Root open={abierta} onOpenChange={onCambio}>
      <ContenidoModal
        onAtras={() => onCambio(false)}
        aria-describedby={undefined}
        className={unirClases(
          'fixed z-50 flex w-full flex-col bg-popover text-popover-foreground shadow-2xl outline-none',
          lados[lado],
          className,
        )}
      >
        <Dialog.Title className="sr-only">{titulo}</Dialog.Title>
        {children}
      </ContenidoModal>
    </Dialog.Root>
  )
}
