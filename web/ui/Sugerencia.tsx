import { Tooltip } from 'radix-ui'
import type { ReactNode } from 'react'

interface SugerenciaProps {
  readonly texto: ReactNode
  readonly lado?: 'top' | 'right' | 'bottom' | 'left'
  /** The element that is explained; it must take a reference and have a name of its own. */
  readonly children: ReactNode
}

export function Sugerencia({ texto, lado = 'bottom', children }: SugerenciaProps) {
  return (
    <Tooltip.Provider delayDuration={400}>
      <Tooltip.Root>
        <Tooltip.Trigger asChild>{children}</Tooltip.Trigger>
        <Tooltip.Portal>
          <Tooltip.Content
            side={lado}
            sideOffset={6}
            collisionPadding={8}
            className="z-60 max-w-64 rounded-lg bg-foreground px-2.5 py-1.5 text-xs text-background shadow-md animate-aparecer"
          >
            {texto}
          </Tooltip.Content>
        </Tooltip.Portal>
      </Tooltip.Root>
    </Tooltip.Provider>
  )
}
