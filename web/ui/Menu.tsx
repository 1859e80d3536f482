/*
 * Styles Radix's dropdown menu for the app. `Menu` holds whether it is open and shares that with
 * Radix and with the handling of the back button; the trigger, the content and its entries find
 * each other through Radix's context, so they have to stand inside a `Menu`.
 */
import { Check } from 'lucide-react'
import { DropdownMenu } from 'radix-ui'
import { type ComponentProps, useState } from 'react'
import { unirClases } from '@/ui/unirClases.ts'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'

/** The page behind stays in use: a tap elsewhere closes the menu and does what it is meant for. */
export function Menu({
  children,
  ...resto
}: Omit<ComponentProps<typeof DropdownMenu.Root>, 'open' | 'onOpenChange'>) {
  // Kept here rather than left to Radix, because closing with the back button has to change it
  // from outside.
  const [abierto, setAbierto] = useState(false)
  useCerrarConAtras(() => setAbierto(false), abierto)
  return (
    <DropdownMenu.Root modal={false} open={abierto} onOpenChange={setAbierto} {...resto}>
      {children}
    </DropdownMenu.Root>
  )
}

export const MenuDisparador = DropdownMenu.Trigger

/**
 * Shared by plain entries and options, so that both keep the same height and highlight. Radix sets
 * `data-highlighted` on the entry reached by pointer or arrow keys.
 */
const fila = `flex min-h-10 cursor-default items-center gap-2.5 rounded-md px-2.5 py-2 text-sm outline-none
  select-none pointer-coarse:min-h-11 data-[disabled]:opacity-50 data-[highlighted]:bg-accent
  data-[highlighted]:text-accent-foreground aria-[current=page]:font-semibold
  [&_svg]:size-4 [&_svg]:shrink-0 [&_svg]:text-muted-foreground`

export function MenuContenido({ className, ...resto }: ComponentProps<typeof DropdownMenu.Content>) {
  // Drawn in a portal, so that no frame around the trigger cuts it off. Radix measures the room
  // left beside the trigger and puts it in the variable used for the height; a longer menu scrolls
  // inside.
  return (
    <DropdownMenu.Portal>
      <DropdownMenu.Content
        align="end"
        sideOffset={6}
        collisionPadding={8}
        className={unirClases(
          `z-50 max-h-(--radix-dropdown-menu-content-available-height) min-w-52 overflow-y-auto rounded-xl border
           bg-popover p-1.5 text-popover-foreground shadow-lg data-[state=open]:animate-aparecer`,
          className,
        )}
        {...resto}
      />
    </DropdownMenu.Portal>
  )
}

export function MenuItem({ className, ...resto }: ComponentProps<typeof DropdownMenu.Item>) {
  return <DropdownMenu.Item className={unirClases(fila, className)} {...resto} />
}

/** An entry of which one or none is chosen. */
export function MenuOpcion({
  elegida,
  className,
  children,
  ...resto
}: ComponentProps<typeof DropdownMenu.Item> & { readonly elegida: boolean }) {
  // A plain item given the role of a radio one: it needs no group around it to hold the value, but
  // the caller must see to it that at most one has `elegida`.
  return (
    <DropdownMenu.Item
      role="menuitemradio"
      aria-checked={elegida}
      className={unirClases(fila, className)}
      {...resto}
    >
      <span className="min-w-0 flex-1 break-words">{children}</span>
      {elegida && <Check aria-hidden className="!text-enfasis" />}
    </DropdownMenu.Item>
  )
}

export function MenuTitulo({ className, ...resto }: ComponentProps<typeof DropdownMenu.Label>) {
  return (
    <DropdownMenu.Label
      className={unirClases('px-2.5 py-1.5 text-xs font-medium text-muted-foreground', className)}
      {...resto}
    />
  )
}

export function MenuSeparador() {
  // The negative margin undoes the `p-1.5` of the content, so the line runs from edge to edge.
  return <DropdownMenu.Separator className="-mx-1.5 my-1.5 h-px bg-border" />
}
