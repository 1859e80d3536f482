/*
 * Shows the stock movements as a table and opens the dialog that records a new one. Movements and
 * ingredients arrive as props and may still be undefined, each holding back a different part of
 * the screen. After a try to record something, the dialog calls onCambio, through which the owner
 * can supply fresh lists. Direction, icon and colour of a row all follow from sentidoDe.
 */
import { ArrowLeftRight, type LucideIcon, Plus, TrendingDown, TrendingUp } from 'lucide-react'
import { useState } from 'react'
import { formatearMedida } from '@/core/cantidades/unidades.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import type { IngredienteSucursal } from '@/inventory/insumos/IngredienteSucursal.ts'
import { DialogoMovimiento } from '@/inventory/movimientos/DialogoMovimiento.tsx'
import {
  etiquetasMovimiento,
  type MovimientoStock,
  type Sentido,
  sentidoDe,
} from '@/inventory/movimientos/MovimientoStock.ts'
import { Button } from '@/ui/Button.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { FilaConResto, TituloDelResto } from '@/ui/FilaConResto.tsx'
import { Celda, CeldaTitulo, Tabla } from '@/ui/Tabla.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface MovimientosStockProps {
  /**
   * Undefined means not read yet and shows the skeleton; an empty list shows the message that
   * there are no movements.
   */
  readonly movimientos: readonly MovimientoStock[] | undefined
  /**
   * While undefined, the button is disabled and the dialog is not drawn, as it would have nothing
   * to choose from.
   */
  readonly ingredientes: readonly IngredienteSucursal[] | undefined
  /**
   * With null the dialog still opens, but faltaEnMovimiento refuses to send and asks for a branch.
   */
  readonly branchId: string | null
  /**
   * The dialog awaits this after a change, so the promise should settle only when the new data has
   * been read.
   */
  readonly onCambio: () => Promise<unknown>
}

/** What moved the branch's stock lately, and how it is moved by hand. */
export function MovimientosStock({ movimientos, ingredientes, branchId, onCambio }: MovimientosStockProps) {
  // The dialog is mounted only while this is true, so each opening starts with an empty form and
  // no memory of an earlier lost answer.
  const [abierto, setAbierto] = useState(false)
  return (
    <>
      <div className="mb-4 flex justify-end">
        <Button disabled={!ingredientes} onClick={() => setAbierto(true)} className="max-sm:w-full">
          <Plus aria-hidden />
          Nuevo Movimiento
        </Button>
      </div>
      {!movimientos ? (
        <EsqueletoLista />
      ) : movimientos.length === 0 ? (
        <Tarjeta>
          <EstadoVacio
            icono={ArrowLeftRight}
            titulo="Aún no hay movimientos"
            texto="Aquí aparece cada entrada, salida, conteo, producción y venta."
          />
        </Tarjeta>
      ) : (
        <TablaMovimientos movimientos={movimientos} />
      )}
      {abierto && ingredientes && (
        <DialogoMovimiento
          ingredientes={ingredientes}
          branchId={branchId}
          onEnviado={onCambio}
          onCerrar={() => setAbierto(false)}
        />
      )}
    </>
  )
}

/**
 * The Record type demands an entry for each Sentido, so a new one does not compile until it has an
 * icon and a colour here.
 */
const ASPECTO: Readonly<Record<Sentido, readonly [Icono: LucideIcon, color: string]>> = {
  entra: [TrendingUp, 'text-success'],
  sale: [TrendingDown, 'text-destructive'],
  igual: [ArrowLeftRight, 'text-muted-foreground'],
}

/**
 * Columns disappear as the container narrows, and FilaConResto receives their values again as the
 * rest of the row. A heading and its cell must carry the same breakpoint class, or the columns
 * shift against each other. The number given as columnas has to match the eight headings, the one
 * for the rest included.
 */
function TablaMovimientos({ movimientos }: { readonly movimientos: readonly MovimientoStock[] }) {
  return (
    <Tabla>
      <thead>
        <tr>
          <TituloDelResto />
          <CeldaTitulo className="@max-2xl:hidden">Fecha</CeldaTitulo>
          <CeldaTitulo>Ingrediente</CeldaTitulo>
          <CeldaTitulo>Tipo</CeldaTitulo>
          <CeldaTitulo className="text-right">Cantidad</CeldaTitulo>
          <CeldaTitulo className="text-right @max-2xl:hidden">Stock Anterior</CeldaTitulo>
          <CeldaTitulo className="text-right @max-md:hidden">Stock Nuevo</CeldaTitulo>
          <CeldaTitulo className="@max-4xl:hidden">Notas</CeldaTitulo>
        </tr>
      </thead>
      <tbody>
        {movimientos.map((movimiento) => {
          const { id, created_at, ingredient, quantity, previous_stock, new_stock, notes } = movimiento
          // A movement whose ingredient is null is still listed: it is measured in 'pza' and shows
          // a dash for the name.
          const cantidad = (cuanto: number) => formatearMedida(cuanto, ingredient?.unit ?? 'pza')
          const tipo = etiquetasMovimiento[movimiento.movement_type]
          // The plus sign needs both 'entra' and a quantity above 0. An entrada of 0 therefore
          // gets the rising arrow without a plus.
          const sentido = sentidoDe(movimiento)
          const [Icono, color] = ASPECTO[sentido]
          // The full date serves the column and the rest of the row. The short one stands under
          // the ingredient's name, at just the widths where the column is hidden.
          const fecha = formatearFecha(created_at, 'momento')
          // With the year, the quantity would lie beyond a phone's edge.
          const corta = formatearFecha(created_at, {
            day: 'numeric',
            month: 'short',
            hour: 'numeric',
            minute: '2-digit',
          })
          // On narrow containers the type's label is hidden from sight but stays readable for
          // screen readers, because the icon beside it is aria-hidden.
          return (
            <FilaConResto
              key={id}
              nombre={ingredient?.name ?? ''}
              columnas={8}
              resto={{
                Tipo: tipo,
                Fecha: fecha,
                'Stock Anterior': cantidad(previous_stock),
                'Stock Nuevo': cantidad(new_stock),
                Notas: notes,
              }}
            >
              <Celda className="whitespace-nowrap text-muted-foreground @max-2xl:hidden">{fecha}</Celda>
              <Celda className="font-medium">
                {ingredient?.name ?? '-'}
                <span className="block text-xs whitespace-nowrap font-normal text-muted-foreground @2xl:hidden">
                  {corta}
                </span>
              </Celda>
              <Celda>
                <span className={unirClases('inline-flex items-center gap-1.5 whitespace-nowrap', color)}>
                  <Icono aria-hidden className="size-4 shrink-0" />
                  <span className="@max-md:sr-only">{tipo}</span>
                </span>
              </Celda>
              <Celda className={unirClases('text-right font-medium whitespace-nowrap', color)}>
                {sentido === 'entra' && quantity > 0 && '+'}
                {cantidad(quantity)}
              </Celda>
              <Celda className="text-right whitespace-nowrap @max-2xl:hidden">
                {cantidad(previous_stock)}
              </Celda>
              <Celda className="text-right whitespace-nowrap @max-md:hidden">{cantidad(new_stock)}</Celda>
              <Celda
                className="max-w-72 truncate text-muted-foreground @max-4xl:hidden"
                title={notes ?? undefined}
              >
                {notes || '-'}
              </Celda>
            </FilaConResto>
          )
        })}
      </tbody>
    </Tabla>
  )
}
