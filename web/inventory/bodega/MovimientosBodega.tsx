/*
 * Shows the warehouse's movements as a table, in the order given, with no state or sorting of its
 * own. As the container narrows, the note is hidden first, then the date, then the type. The date
 * and the type reappear under the ingredient's name, and all three are also handed to FilaConResto
 * as resto.
 */
import { formatearCantidad } from '@/core/cantidades/unidades.ts'
import { etiquetasMovimientoBodega, type MovimientoBodega } from '@/inventory/bodega/BodegaLeida.ts'
import { momentoDelEquipo } from '@/inventory/cantidades/momentoDelEquipo.ts'
import { FilaConResto, TituloDelResto } from '@/ui/FilaConResto.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Tabla } from '@/ui/Tabla.tsx'
import { unirClases } from '@/ui/unirClases.ts'

export function MovimientosBodega({ movimientos }: { readonly movimientos: readonly MovimientoBodega[] }) {
  return (
    <Seccion titulo="Movimientos">
      <Tabla>
        <thead>
          <tr>
            <TituloDelResto />
            <CeldaTitulo className="@max-2xl:hidden">Fecha</CeldaTitulo>
            <CeldaTitulo>Insumo</CeldaTitulo>
            <CeldaTitulo className="@max-md:hidden">Tipo</CeldaTitulo>
            <CeldaTitulo className="text-right">Cantidad</CeldaTitulo>
            <CeldaTitulo className="text-right">Queda</CeldaTitulo>
            <CeldaTitulo className="@max-4xl:hidden">Nota</CeldaTitulo>
          </tr>
        </thead>
        <tbody>
          {movimientos.map(({ id, created_at, ingredient, tipo, cantidad, existencia_despues, notas }) => {
            // A movement may come without its ingredient; its quantities are then shown in pza and
            // the name is left blank.
            const unidad = ingredient?.unit ?? 'pza'
            // A type without a label shows its raw value, so the cell is not left blank.
            const etiqueta = etiquetasMovimientoBodega[tipo] ?? tipo
            // columnas must equal the number of headers above, TituloDelResto included, so a
            // column added there changes the 7 here. In the quantity cell only the plus is added
            // by hand: 500 gets a + and the success colour, -500 the destructive colour, and 0 the
            // success colour without a plus.
            return (
              <FilaConResto
                key={id}
                nombre={ingredient?.name ?? ''}
                columnas={7}
                resto={{ Tipo: etiqueta, Fecha: momentoDelEquipo(created_at), Nota: notas }}
              >
                <Celda className="whitespace-nowrap text-muted-foreground @max-2xl:hidden">
                  {momentoDelEquipo(created_at)}
                </Celda>
                <Celda className="font-medium">
                  {ingredient?.name}
                  <span className="block text-xs font-normal text-muted-foreground @2xl:hidden">
                    <span className="@md:hidden">{etiqueta} · </span>
                    {momentoDelEquipo(created_at)}
                  </span>
                </Celda>
                <Celda className="@max-md:hidden">{etiqueta}</Celda>
                <Celda
                  className={unirClases(
                    'text-right font-medium whitespace-nowrap',
                    cantidad < 0 ? 'text-destructive' : 'text-success',
                  )}
                >
                  {cantidad > 0 && '+'}
                  {formatearCantidad(cantidad, unidad)}
                </Celda>
                <Celda className="text-right whitespace-nowrap">
                  {formatearCantidad(existencia_despues, unidad)}
                </Celda>
                <Celda
                  className="max-w-72 truncate text-muted-foreground @max-4xl:hidden"
                  title={notas ?? undefined}
                >
                  {notas}
                </Celda>
              </FilaConResto>
            )
          })}
        </tbody>
      </Tabla>
    </Seccion>
  )
}
