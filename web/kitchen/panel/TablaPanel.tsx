/*
 * Turns headings and rows of ready-made cells into a table, or into one sentence when there are no
 * rows.
 */
import type { ReactNode } from 'react'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

interface TablaPanelProps {
  /**
   * The headings double as React keys for their own cells and for those below, so they must differ
   * from one another.
   */
  readonly cabeza: readonly string[]
  /**
   * Cells are matched to headings by position: each row needs as many as cabeza, in the same
   * order. The id is the row's key and must be unique.
   */
  readonly filas: readonly { readonly id: string; readonly celdas: readonly ReactNode[] }[]
  readonly vacio?: string
}

/** Names on the left, their figures on the right. */
export function TablaPanel({ cabeza, filas, vacio = 'Sin datos.' }: TablaPanelProps) {
  if (filas.length === 0) return <p className="py-6 text-sm text-muted-foreground">{vacio}</p>
  return (
    <Tabla>
      <thead>
        <tr>
          {cabeza.map((titulo, i) => (
            <CeldaTitulo key={titulo} className={i > 0 ? 'text-right' : undefined}>
              {titulo}
            </CeldaTitulo>
          ))}
        </tr>
      </thead>
      <tbody>
        {filas.map(({ id, celdas }) => (
          <Fila key={id}>
            {celdas.map((celda, i) => (
              <Celda key={cabeza[i]} className={i > 0 ? 'text-right whitespace-nowrap' : 'font-medium'}>
                {celda}
              </Celda>
            ))}
          </Fila>
        ))}
      </tbody>
    </Tabla>
  )
}
