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

/**
 * To be called after every change of the books: an expense moves lists, balances and results alike. Where only some
 * readings are concerned, the first words of their keys name them.
 */
export function useLibrosCambiados(): (...lecturas: readonly string[]) => void {
  const cache = useQueryClient()
  return (...lecturas) =>
    void cache.invalidateQueries({
      queryKey: ['libros'],
      predicate: ({ queryKey }) => lecturas.length === 0 || lecturas.includes(String(queryKey[2])),
    })
}
