import { type ReactNode, useState } from 'react'
import { FilaDesplegable } from '@/ui/FilaDesplegable.tsx'
import { CeldaTitulo } from '@/ui/Tabla.tsx'

interface FilaConRestoProps {
  /** What the row is about, for screen readers. */
  readonly nombre: string
  /** How many cells the row has, the one that opens it included. */
  readonly columnas: number
  /** The columns that a narrow table hides, by their titles; what is empty is left out. */
  readonly resto: Readonly<Record<string, ReactNode>>
  readonly children: ReactNode
}

/** A row that, as long as its table has no room for all columns (below `@4xl`), opens to show the others. */
export function FilaConResto({ resto, ...fila }: FilaConRestoProps) {
  const [desplegada, setDesplegada] = useState(false)
  return (
    <FilaDesplegable
      {...fila}
      soloAngosta
      desplegada={desplegada}
      onDesplegar={() => setDesplegada(!desplegada)}
      detalle={
        <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1">
          {Object.entries(resto).map(
            ([titulo, valor]) =>
              valor && (
                <div key={titulo} className="contents">
                  <dt className="text-muted-foreground">{titulo}</dt>
                  <dd className="wrap-break-word whitespace-pre-line">{valor}</dd>
                </div>
              ),
          )}
        </dl>
      }
    />
  )
}

/** The title above the buttons of such rows. */
export function TituloDelResto() {
  return (
    <CeldaTitulo className="w-0 @4xl:hidden">
      <span className="sr-only">Detalle</span>
    </CeldaTitulo>
  )
}
