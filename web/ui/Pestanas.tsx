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

/** The row of tabs; it scrolls sideways where it does not fit. */
export function ListaPestanas({ className, ...resto }: ComponentProps<typeof Tabs.List>) {
  return (
    <Tabs.List
      ref={enmarcar}
      // A tab that is pressed where the row fades comes into sight whole.
      onClick={({ target }) =>
        (target as Element)
          .closest('[role=tab]')
          ?.scrollIntoView({ behavior: 'smooth', block: 'nearest', inline: 'nearest' })
      }
      className={unirClases(
        // The line is a shadow, because a row that scrolls would cut off a mark laid over its border.
        `flex scroll-px-10 gap-1 overflow-x-auto shadow-[inset_0_-1px_hsl(var(--border))] [scrollbar-width:none]
         [&::-webkit-scrollbar]:hidden`,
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
         data-[state=active]:border-enfasis data-[state=active]:text-foreground [&_svg]:size-4`,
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
