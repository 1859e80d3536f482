import { useBranch } from '@/core/sucursal/useBranch.ts'

/** Names a branch by its id, for whoever works in several; null where there is nothing to tell apart. */
export function useNombreDeSucursal(): (id: string | null | undefined) => string | null {
  const { branches } = useBranch()
  return (id) => (branches.length > 1 && branches.find((una) => una.id === id)?.name) || null
}
