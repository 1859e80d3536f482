import { ChevronDown, Store } from 'lucide-react'
import { OpcionesDeSucursal } from '@/core/marco/OpcionesDeSucursal.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { Button } from '@/ui/Button.tsx'
import { Menu, MenuContenido, MenuDisparador } from '@/ui/Menu.tsx'

/** The branch that the person works in, and the way to another one. */
export function SelectorSucursal() {
  const { branches, currentBranch } = useBranch()
  if (!currentBranch && branches.length === 0) return null

  const nombre = currentBranch
    ? `${currentBranch.name}${currentBranch.is_active ? '' : ' (cerrada)'}`
    : 'Elige una sucursal'
  if (branches.length < 2 && currentBranch) {
    return (
      <span className="hidden h-9 items-center gap-2 rounded-full bg-muted px-3.5 text-sm md:inline-flex">
        <Store aria-hidden className="size-4 text-muted-foreground" />
        {nombre}
      </span>
    )
  }

  return (
    <Menu>
      <MenuDisparador asChild>
        <Button
          variant="ghost"
          aria-label={`Sucursal activa: ${nombre}`}
          className="max-md:size-11 max-md:px-0 max-md:text-base"
        >
          <Store aria-hidden />
          <span className="hidden max-w-48 truncate md:inline">{nombre}</span>
          <ChevronDown aria-hidden className="hidden text-muted-foreground md:inline" />
        </Button>
      </MenuDisparador>
      <MenuContenido className="max-w-72">
        <OpcionesDeSucursal />
      </MenuContenido>
    </Menu>
  )
}
