import { useQueryClient } from '@tanstack/react-query'
import { useLectura } from '@/core/backend/useLectura.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'

interface Libro<Datos> {
  /** What is read, and with which choices. */
  readonly clave: readonly unknown[]
  readonly leer: (branchId: string) => Promise<Datos>
  readonly alFallar?: string
}

/** A reading of the current branch's books. `useLibrosCambiados` has all of them read again. */
export function useLibro<Datos>({ clave, leer, alFallar }: Libro<Datos>) {
  const { currentBranchId } = useBranch()
  return useLectura({
    clave: ['libros', currentBranchId, ...clave],
    leer: () => leer(currentBranchId ?? ''),
    alFallar,
    activa: currentBranchId !== null,
    recordada: true,
  })
}

/** To be called after every change of the books: an expense moves lists, balances and results alike. */
export function useLibrosCambiados(): () => void {
  const cache = useQueryClient()
  return () => void cache.invalidateQueries({ queryKey: ['libros'] })
}
