/*
 * Draws charges as rows of text and amount, as many as usePorTramos hands out so far, with its
 * control for more below the scrolling list.
 */
import { usePorTramos } from '@/ui/usePorTramos.tsx'

interface ListaDeCobrosProps {
  readonly vacia: string
  readonly cobros: readonly { readonly id: string; readonly texto: string; readonly monto: string }[]
}

/** Charges that only have to be seen. A long list scrolls within its card. */
export function ListaDeCobros({ vacia, cobros }: ListaDeCobrosProps) {
  const { visibles, verMas } = usePorTramos(cobros)
  // The hook above has to run before this return: React needs the same hooks in each render, also
  // when an empty list fills.
  if (cobros.length === 0) return <p className="text-sm text-muted-foreground">{vacia}</p>
  return (
    <>
      <ul className="max-h-96 divide-y overflow-y-auto text-sm">
        {visibles.map(({ id, texto, monto }) => (
          <li key={id} className="flex items-baseline justify-between gap-3 py-2.5">
            <span className="min-w-0 wrap-anywhere">{texto}</span>
            <span className="font-semibold whitespace-nowrap tabular-nums">{monto}</span>
          </li>
        ))}
      </ul>
      {verMas}
    </>
  )
}
