/*
 * Lists the rows of one table as text with an optional amount, and lets administrators delete them
 * one by one after a question. The rows are prepared by the caller; deleting needs just the
 * table's name and the row's id.
 */
import { Trash2 } from 'lucide-react'
import { borrarFila } from '@/core/backend/filas.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useEscritura } from '@/finance/libros/useEscritura.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'

interface ListaDeRegistrosProps {
  /**
   * Goes to `borrarFila` together with a row's id, so `filas` must come from this very table.
   */
  readonly tabla:
    | 'inversion_participaciones'
    | 'inversion_aportaciones'
    | 'inversion_repartos'
    | 'costos_centrales'
  /**
   * Without `monto` no amount is drawn; an amount of 0 still is.
   */
  readonly filas: readonly { readonly id: string; readonly texto: string; readonly monto?: number }[]
  /** What is said where there are none. */
  readonly vacia: string
}

export function ListaDeRegistros({ tabla, filas, vacia }: ListaDeRegistrosProps) {
  const esAdmin = useAuth().role === 'admin'
  // One flag for the whole list: while one deletion runs, the buttons of the other rows are
  // disabled too.
  const { ocupado, borrar } = useEscritura()
  if (filas.length === 0) return <p className="text-sm text-muted-foreground">{vacia}</p>
  return (
    <ul className="max-h-96 divide-y overflow-y-auto text-sm">
      {filas.map(({ id, texto, monto }) => (
        <li key={id} className="flex min-h-11 items-center gap-3">
          <span className="min-w-0 grow py-2 wrap-anywhere">{texto}</span>
          {monto !== undefined && (
            <span className="font-semibold tabular-nums">{formatearMoneda(monto, 'libros')}</span>
          )}
          {esAdmin && (
            <BotonIcono
              icono={Trash2}
              etiqueta={`Borrar ${texto}`}
              title="Borrar"
              disabled={ocupado}
              onClick={() => void borrar('¿Borrar este registro?', () => borrarFila(tabla, id))}
            />
          )}
        </li>
      ))}
    </ul>
  )
}
