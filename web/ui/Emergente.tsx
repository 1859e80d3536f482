import { Popover } from 'radix-ui'
import { type ComponentProps, useRef } from 'react'
import { unirClases } from '@/ui/unirClases.ts'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'

export const Emergente = Popover.Root
export const EmergenteDisparador = Popover.Trigger

export function EmergenteContenido({
  className,
  children,
  ...resto
}: ComponentProps<typeof Popover.Content>) {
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
      >
        <CierreConAtras />
        {children}
      </Popover.Content>
    </Popover.Portal>
  )
}

/**
 * Lets the phone's back button close the popover. It presses a hidden button, because the popover may keep to itself
 * whether it is open.
 */
function CierreConAtras() {
  const cierre = useRef<HTMLButtonElement>(null)
  useCerrarConAtras(() => cierre.current?.click())
  return <Popover.Close ref={cierre} hidden />
}
