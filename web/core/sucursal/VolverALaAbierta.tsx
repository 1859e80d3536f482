import { useEffect } from 'react'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { PaginaCargando } from '@/ui/Cargando.tsx'

/** In a closed branch nobody sells or cooks: whoever comes from its books works on where they did before. */
export function VolverALaAbierta() {
  const { setCurrentBranch } = useBranch()
  useEffect(() => void setCurrentBranch(null), [setCurrentBranch])
  return <PaginaCargando />
}
