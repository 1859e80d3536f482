/*
 * Compares the branches of one period in a table, a row for each, with the estimated profit and
 * margin worked out by the same function as the page's total. It neither reads nor sorts: rows
 * appear in the order in which `filas` brings them.
 */
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { cifrasDeResultados } from '@/finance/resultados/cifrasDeResultados.ts'
import type { ResultadosDeSucursales } from '@/finance/resultados/leerResultados.ts'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

interface ResultadosPorSucursalProps {
  readonly filas: ResultadosDeSucursales['porSucursal']
}

export function ResultadosPorSucursal({ filas }: ResultadosPorSucursalProps) {
  return (
    <Seccion titulo="Por sucursal">
      <Tabla>
        <thead>
          <tr>
            <CeldaTitulo>Sucursal</CeldaTitulo>
            <CeldaTitulo className="text-right">Venta</CeldaTitulo>
            <CeldaTitulo className="text-right">Ganancia estimada</CeldaTitulo>
            <CeldaTitulo className="text-right">Margen</CeldaTitulo>
          </tr>
        </thead>
        <tbody>
          {filas.map(({ sucursal, resultados }) => {
            // The days affect only the daily and projected figures, which are not used here, so
            // the plain `dias` will do.
            const { ganancia, margen } = cifrasDeResultados(resultados, resultados.dias)
            // Without sales the margin is given as 0, which would read as breaking even, so a dash
            // replaces it. Sales of 80,000 with a profit of 10,000 show 12.5 %.
            return (
              <Fila key={sucursal.id}>
                <Celda className="font-medium">{sucursal.name || 'Sucursal'}</Celda>
                <Celda className="text-right">{formatearMoneda(resultados.venta)}</Celda>
                <Celda className={ganancia < 0 ? 'text-right text-destructive' : 'text-right'}>
                  {formatearMoneda(ganancia)}
                </Celda>
                <Celda className="text-right">{resultados.venta > 0 ? `${margen} %` : '—'}</Celda>
              </Fila>
            )
          })}
        </tbody>
      </Tabla>
      <p className="text-sm text-muted-foreground">
        Los costos centrales se reparten entre sucursales según su venta.
      </p>
    </Seccion>
  )
}
