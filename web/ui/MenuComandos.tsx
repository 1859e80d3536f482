/*
 * Styles the parts of a `cmdk` command menu, to be used within a page or in a dialog over it. What
 * is typed in the search field filters and orders the entries inside `cmdk` itself, so the field,
 * the list and its entries must stand within the same `MenuComandos`. The dialog only adds the
 * frame, the title and the ways to close; whether it is open is held by the caller.
 */
import { Command } from 'cmdk'
import { Search } from 'lucide-react'
import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'
import { BotonCerrar } from '@/ui/BotonCerrar.tsx'
import { ContenidoModal } from '@/ui/ContenidoModal.tsx'
import { unirClases } from '@/ui/unirClases.ts'

/** A search field over a list, walked with the arrow keys. */
export function MenuComandos({ className, ...resto }: ComponentProps<typeof Command>) {
  return <Command className={unirClases('flex min-h-0 flex-col overflow-hidden', className)} {...resto} />
}

/**
 * Takes the props of the command menu as well, and they go to the menu inside, not to the dialog.
 */
interface DialogoComandosProps extends ComponentProps<typeof Command> {
  readonly abierto: boolean
  readonly onCambio: (abierto: boolean) => void
  readonly titulo: string
}

/**
 * A command menu over the page. It hangs from the upper edge, so that the search field neither moves while the list
 * below it grows and shrinks, nor hides behind a phone's keyboard.
 */
export function DialogoComandos({ abierto, onCambio, titulo, children, ...resto }: DialogoComandosProps) {
  // Radix and the back button both end in `onCambio`; the dialog stays until the caller sets
  // `abierto` to false. `titulo` serves twice, as the hidden title of the dialog and as the label
  // of the menu.
  return (
    <Dialog.Root open={abierto} onOpenChange={onCambio}>
      <ContenidoModal
        onAtras={() => onCambio(false)}
        aria-describedby={undefined}
        className="fixed inset-x-2 top-2 z-50 mx-auto max-w-xl rounded-2xl border bg-popover text-popover-foreground shadow-2xl outline-none data-[state=open]:animate-aparecer sm:top-[12dvh]"
      >
        <Dialog.Title className="sr-only">{titulo}</Dialog.Title>
        <MenuComandos label={titulo} {...resto}>
          {children}
        </MenuComandos>
        <BotonCerrar className="top-1.5 right-1.5" />
      </ContenidoModal>
    </Dialog.Root>
  )
}

export function BuscadorComandos({ className, ...resto }: ComponentProps<typeof Command.Input>) {
  // The wide padding on the right keeps the text clear of the close button, which the dialog lays
  // over that corner.
  return (
    <div className="flex items-center gap-3 border-b px-4 pr-14">
      <Search className="size-5 shrink-0 text-muted-foreground" aria-hidden />
      <Command.Input
        className={unirClases(
          'h-14 w-full bg-transparent text-base outline-none placeholder:text-muted-foreground',
          className,
        )}
        {...resto}
      />
    </div>
  )
}

export function ListaComandos({ className, ...resto }: ComponentProps<typeof Command.List>) {
  // Only the list scrolls, so the search field above it stays in sight.
  return <Command.List className={unirClases('max-h-[60dvh] overflow-y-auto p-2', className)} {...resto} />
}

export function GrupoComandos({ className, ...resto }: ComponentProps<typeof Command.Group>) {
  // `cmdk` draws the heading by itself, so it can be styled only from the group, through its
  // attribute.
  return (
    <Command.Group
      className={unirClases(
        `[&_[cmdk-group-heading]]:px-2.5 [&_[cmdk-group-heading]]:py-2 [&_[cmdk-group-heading]]:text-xs
         [&_[cmdk-group-heading]]:font-medium [&_[cmdk-group-heading]]:text-muted-foreground`,
        className,
      )}
      {...resto}
    />
  )
}

export function Comando({ className, ...resto }: ComponentProps<typeof Command.Item>) {
  // The focus stays in the search field while the arrow keys walk the list, so the current entry
  // is marked by `data-selected` and not by a focus style. `cmdk` writes "true" or "false" into
  // these attributes, which is why the value is compared and not just the presence.
  return (
    <Command.Item
      className={unirClases(
        `flex min-h-11 cursor-default items-center gap-3 rounded-lg px-2.5 text-sm select-none
         data-[disabled=true]:opacity-50 data-[selected=true]:bg-accent data-[selected=true]:text-accent-foreground
         [&_svg]:size-4 [&_svg]:shrink-0 [&_svg]:text-muted-foreground`,
        className,
      )}
      {...resto}
    />
  )
}

/** What stands in the list when nothing matches. */
export function SinComandos({ className, ...resto }: ComponentProps<typeof Command.Empty>) {
  // `cmdk` draws this by its own count of matches, so it can stand in the list at all times.
  return (
    <Command.Empty
      className={unirClases('px-4 py-10 text-center text-sm text-muted-foreground', className)}
      {...resto}
    />
  )
}
