/*
 * Lists sales that were deleted, with when, by whom and why, and says how many of them still count
 * in a cash register's closing. It works purely on the list it is given and renders nothing when
 * that is empty. The branch of each sale is named only when all branches are in view.
 */
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { PARA_LLEVAR } from '@/core/pedidos/tiposDePedido.ts'
import { useNombreDeSucursal } from '@/core/sucursal/useNombreDeSucursal.ts'
import type { VentaEliminada } from '@/reports/ventas/leerVentasEliminadas.ts'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

interface VentasEliminadasProps {
  readonly ventas: readonly VentaEliminada[]
  /** Whether they are those of all branches. */
  readonly todas: boolean
}

export function VentasEliminadas({ ventas, todas }: VentasEliminadasProps) {
  // Called ahead of the early return because a hook has to run on each render, with or without
  // sales to list.
  const nombreDeSucursal = useNombreDeSucursal()
  if (ventas.length === 0) return null
  // Counts sales whose register had already been closed, going by the `caja_cerrada` flag of each.
  const enCortes = ventas.filter(({ caja_cerrada }) => caja_cerrada).length
  // With a count of 0 the description is `false` and no sentence is built. One sale gives "Una se
  // eliminó" and "la sigue contando"; three give "3 se eliminaron" and "las sigue contando", so
  // both places must agree on the number. In the rows, a takeaway sale shows its type instead of a
  // table, a missing table number becomes a dash, and an unknown person "Desconocido". The reason
  // is cut to one line, with the full text in its `title`.
  return (
    <Seccion
      titulo={<span className="text-destructive">Ventas Eliminadas por Encargados</span>}
      descripcion={
        enCortes > 0 &&
        `${enCortes === 1 ? 'Una se eliminó' : `${enCortes} se eliminaron`} después del corte de su caja: ese corte la${enCortes === 1 ? '' : 's'} sigue contando.`
      }
    >
      <Tabla>
        <thead>
          <tr>
            <CeldaTitulo>Fecha Eliminación</CeldaTitulo>
            <CeldaTitulo>Mesa / Tipo</CeldaTitulo>
            <CeldaTitulo>Eliminado por</CeldaTitulo>
            <CeldaTitulo>Justificación</CeldaTitulo>
            <CeldaTitulo className="text-right">Total</CeldaTitulo>
          </tr>
        </thead>
        <tbody>
          {ventas.map((venta) => (
            <Fila key={venta.id}>
              <Celda className="whitespace-nowrap">{formatearFecha(venta.deleted_at, 'momento')}</Celda>
              <Celda className="whitespace-nowrap">
                {venta.is_takeaway ? PARA_LLEVAR : `Mesa ${venta.table_number ?? '-'}`}
                {todas && (
                  <span className="block text-muted-foreground">{nombreDeSucursal(venta.branch_id)}</span>
                )}
              </Celda>
              <Celda>{venta.quien ?? 'Desconocido'}</Celda>
              <Celda className="max-w-64">
                <span title={venta.justification} className="line-clamp-1">
                  {venta.justification}
                </span>
              </Celda>
              <Celda className="text-right">{formatearMoneda(venta.total)}</Celda>
            </Fila>
          ))}
        </tbody>
      </Tabla>
    </Seccion>
  )
}
