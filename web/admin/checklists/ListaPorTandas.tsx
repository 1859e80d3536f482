/*
 * Draws a bordered list from the part of it that useHastaLaVista hands out, with the caller's
 * function drawing the inside of each row, or a text when there is nothing.
 */
import type { ReactNode } from 'react'
import { useHastaLaVista } from '@/ui/useHastaLaVista.tsx'

interface ListaPorTandasProps<Cosa> {
  readonly lista: readonly Cosa[]
  readonly vacio: string
  readonly children: (cosa: Cosa) => ReactNode
}

/** A list that grows for years, drawn as far as somebody scrolls. */
export function ListaPorTandas<Cosa extends { readonly id: string }>({
  lista,
  vacio,
  children,
}: ListaPorTandasProps<Cosa>) {
  // Called before the return for an empty list, because React needs the same hooks in the same
  // order on each render.
  const { visibles, fin } = useHastaLaVista(lista, '', 'li')
  if (lista.length === 0) {
    return (
      <p className="rounded-xl border border-dashed px-4 py-10 text-center text-sm text-muted-foreground">
        {vacio}
      </p>
    )
  }
  return (
    <ul className="divide-y rounded-xl border bg-card">
      {visibles.map((cosa) => (
        <li key={cosa.id}>{children(cosa)}</li>
      ))}
      {fin}
    </ul>
  )
}
