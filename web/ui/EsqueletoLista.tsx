import { Esqueleto } from '@/ui/Esqueleto.tsx'

interface EsqueletoListaProps {
  readonly filas?: number
}

/** A table or list that is being loaded: its frame stands already, with lines where the rows will be. */
export function EsqueletoLista({ filas = 6 }: EsqueletoListaProps) {
  return (
    <div role="status" aria-label="Cargando..." className="divide-y rounded-xl border bg-card">
      {Array.from({ length: filas }, (_, lugar) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the rows are all the same
        <div key={lugar} className="flex items-center justify-between gap-6 px-4 py-3.5">
          <div className="grid grow gap-2">
            <Esqueleto className="h-3.5 w-2/5" />
            <Esqueleto className="h-2.5 w-1/4" />
          </div>
          <Esqueleto className="h-3.5 w-16" />
        </div>
      ))}
    </div>
  )
}
