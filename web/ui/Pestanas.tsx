import { Tabs } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mostrarQueSigue } from '@/ui/mostrarQueSigue.ts'
import { unirClases } from '@/ui/unirClases.ts'

export const Pestanas = Tabs.Root

function enmarcar(lista: HTMLDivElement) {
  // A link may lead to a tab beyond the edge.
  lista.querySelector('[data-state=active]')?.scrollIntoView({ block: 'nearest', inline: 'center' })
  return mostrarQueSigue(lista)
}

interface ListaPestanasProps extends ComponentProps<typeof Tabs.List> {
  /** Tabs within a tab look like filters: two rows of the same kind do not tell which one holds the other. */
  readonly interior?: boolean
}

/** The row of tabs; it scrolls sideways where it does not fit. */
export function ListaPestanas({ interior, className, ...resto }: ListaPestanasProps) {
  return (
    <Tabs.List
      ref={enmarcar}
      data-interior={interior}
      // A tab that is pressed where the row fades comes into sight whole.
      onClick={({ target }) =>
        (target as Element)
          .closest('[role=tab]')
          ?.scrollIntoView({ behavior: 'smooth', block: 'nearest', inline: 'nearest' })
      }
      className={unirClases(
        // The line is a shadow, because a row that scrolls would cut off a mark laid over its border.
        'flex scroll-px-10 overflow-x-auto [scrollbar-width:none] [&::-webkit-scrollbar]:hidden',
        interior ? '-mx-1 -my-0.5 gap-2 p-1' : 'gap-1 shadow-[inset_0_-1px_hsl(var(--border))] max-md:gap-0',
        className,
      )}
      {...resto}
    />
  )
}

export function Pestana({ className, ...resto }: ComponentProps<typeof Tabs.Trigger>) {
  return (
    <Tabs.Trigger
      className={unirClases(
        `inline-flex h-11 items-center gap-2 border-b-2 border-transparent px-3 text-sm font-medium
         whitespace-nowrap text-muted-foreground hover:text-foreground disabled:opacity-50 focus-visible:-outline-offset-2
         data-[state=active]:border-enfasis data-[state=active]:text-foreground max-md:px-2.5 [&_svg]:size-4
         in-data-interior:h-9 in-data-interior:shrink-0 in-data-interior:rounded-full in-data-interior:border
         in-data-interior:border-border in-data-interior:bg-card in-data-interior:px-3.5 pointer-coarse:in-data-interior:h-11
         in-data-interior:data-[state=active]:border-foreground in-data-interior:data-[state=active]:inset-ring
         in-data-interior:data-[state=active]:inset-ring-foreground`,
        className,
      )}
      {...resto}
    />
  )
}

export function PanelPestana({ className, ...resto }: ComponentProps<typeof Tabs.Content>) {
  // The Tab key goes to what is in the panel: a stop at the panel itself would be one that nobody sees.
  return <Tabs.Content tabIndex={-1} className={unirClases('pt-5 outline-none', className)} {...resto} />
}
