import { Store } from 'lucide-react'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { useNombreDeSucursal } from '@/core/sucursal/useNombreDeSucursal.ts'
import { useVariasSucursales } from '@/core/sucursal/useVariasSucursales.ts'

/** Whose figures these are, and where goes what is written down: on a phone the frame's header has no room for it. */
export function SucursalDeLaPantalla() {
  const { currentBranch, loading } = useBranch()
  const nombre = useNombreDeSucursal()(currentBranch?.id)
  const varias = useVariasSucursales()
  if (!nombre && !(loading && varias)) return null
  return (
    <p className="-mt-2 mb-3 flex items-center gap-1.5 text-sm text-muted-foreground md:hidden">
      <Store aria-hidden className="size-4 shrink-0" />
      <span className="truncate">
        {nombre ?? '\u00a0'}
        {currentBranch?.is_active === false && ' (cerrada)'}
      </span>
    </p>
  )
}
