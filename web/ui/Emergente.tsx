import { Popover } from 'radix-ui'
import type { ComponentProps } from 'react'
import { unirClases } from '@/ui/unirClases.ts'

export const Emergente = Popover.Root
export const EmergenteDisparador = Popover.Trigger

export function EmergenteContenido({ className, ...resto }: ComponentProps<typeof Popover.Content>) {
  return (
    <Popover.Portal>
      <Popover.Content
        align="end"
        sideOffset={6}
        collisionPadding={8}
        className={unirClases(
          `z-50 max-h-(--radix-popover-content-available-height) w-80 max-w-[calc(100vw-1rem)] overflow-y-auto rounded-xl
           border bg-popover p-4 text-popover-foreground shadow-lg outline-none data-[state=open]:animate-aparecer`,
          className,
        )}
        {...resto}
      />
    </Popover.Portal>
  )
}
