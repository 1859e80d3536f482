import { X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

/** The cross in the upper corner of whatever lies over the page. */
export function BotonCerrar({ className, ...resto }: ComponentProps<typeof Dialog.Close>) {
  return (
    <Dialog.Close
      aria-label="Cerrar"
      className={unirClases(
        `absolute top-2 right-2 grid size-11 place-items-center rounded-lg text-muted-foreground hover:bg-accent
         hover:text-foreground`,
        className,
      )}
      {...resto}
    >
      <X className="size-5" aria-hidden />
    </Dialog.Close>
  )
}
