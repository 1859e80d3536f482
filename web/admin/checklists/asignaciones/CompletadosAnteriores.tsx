/*
 * Reads older finished assignments page by page, and only once somebody asks for them. The first
 * press of the button enables the query, later presses fetch the next page, and a closing text
 * replaces the button when no page is left.
 */
import { useInfiniteQuery } from '@tanstack/react-query'
import { type ReactNode, useState } from 'react'
import {
  type Asignacion,
  DIAS_A_LA_VISTA,
  leerCompletadosAnteriores,
} from '@/admin/checklists/leerChecklists.ts'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { Button } from '@/ui/Button.tsx'

/** What was done before the list above begins, for whoever looks for it there. */
export function CompletadosAnteriores({ children }: { readonly children: (una: Asignacion) => ReactNode }) {
  const { currentBranchId: sucursal } = useBranch()
  const [pedidos, setPedidos] = useState(false)
  const { data, failureCount, isFetching, hasNextPage, fetchNextPage } = useInfiniteQuery({
    queryKey: ['checklists-anteriores', sucursal],
    queryFn: ({ pageParam }) => leerCompletadosAnteriores(sucursal ?? '', pageParam),
    initialPageParam: 0,
    // The next page starts after the rows already loaded: pages of 20 and 15 rows give 35. Only an
    // empty page ends the list, so the end shows after one read more than the last rows needed.
    getNextPageParam: (ultima, todas) => (ultima.length > 0 ? todas.flat().length : undefined),
    enabled: pedidos && sucursal !== null,
  })
  // Pages may still be in the query cache from an earlier visit; they stay hidden until the button
  // is pressed again.
  const anteriores = pedidos ? data?.pages.flat() : undefined
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-3 pt-4">
      {anteriores && anteriores.length > 0 && (
        <ul className="divide-y rounded-xl border bg-card">
          {anteriores.map((una) => (
            <li key={una.id}>{children(una)}</li>
          ))}
        </ul>
      )}
      <AvisoDeLectura falla={pedidos && failureCount > 0} />
      {anteriores && !hasNextPage ? (
        <p className="text-center text-sm text-muted-foreground">No hay más antiguos.</p>
      ) : (
        <Button
          variant="outline"
          ocupado={isFetching}
          onClick={() => (pedidos ? void fetchNextPage() : setPedidos(true))}
          className="justify-self-center"
        >
          {pedidos ? 'Ver más antiguos' : `Ver los de hace más de ${DIAS_A_LA_VISTA} días`}
        </Button>
      )}
    </div>
  )
}
