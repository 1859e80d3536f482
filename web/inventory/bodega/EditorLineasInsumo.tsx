/*
 * Draws the editable lines of a purchase or a transfer and keeps no state of its own. The parent
 * owns the list: an edit, a removal or an added line builds a new array and hands it whole to
 * onCambio, and the change shows once that array comes back as lineas. Lines are told apart by
 * key, not by ingredient. Texts stay as typed; renglonesDe turns them into numbers in the
 * ingredient's own unit.
 */
import { Plus, Trash2 } from 'lucide-react'
import { formatearCantidad, unidadesCaptura } from '@/core/cantidades/unidades.ts'
import { SelectorBuscable } from '@/core/seleccion/SelectorBuscable.tsx'
import type { ExistenciaBodega, InsumoBodega } from '@/inventory/bodega/BodegaLeida.ts'
import { conInsumo, type LineaInsumo, lineaVacia } from '@/inventory/bodega/LineaInsumo.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { EntradaCantidad } from '@/ui/CampoCantidad.tsx'
import { simboloDeImportes } from '@/ui/importe.ts'
import { Selector } from '@/ui/Selector.tsx'
import { unirClases } from '@/ui/unirClases.ts'

interface EditorLineasInsumoProps {
  /**
   * Must hold at least one line from the start: an empty list draws none, since a blank one is put
   * in only by quitar and the add button.
   */
  readonly lineas: readonly LineaInsumo[]
  readonly onCambio: (lineas: readonly LineaInsumo[]) => void
  readonly insumos: readonly InsumoBodega[]
  /** A purchase has a cost for each line; a transfer shows what there is to send. */
  readonly modo:
    | { readonly tipo: 'compra' }
    | { readonly tipo: 'traspaso'; readonly existencias: readonly ExistenciaBodega[] }
}

/** The lines of a purchase or a transfer. There is always one to fill in. */
export function EditorLineasInsumo({ lineas, onCambio, insumos, modo }: EditorLineasInsumoProps) {
  // Ingredients already chosen stay on offer, so two lines may name the same one; renglonesDe does
  // not merge them.
  const opciones = insumos.map(({ id, name }) => ({ valor: id, etiqueta: name }))

  function quitar(key: string): void {
    const quedan = lineas.filter((linea) => linea.key !== key)
    // Removing the last line leaves a blank one with a new key, so React mounts fresh fields
    // instead of reusing the old ones.
    onCambio(quedan.length > 0 ? quedan : [lineaVacia()])
  }

  return (
    <div className="grid grid-cols-1 gap-3">
      <ul className="grid grid-cols-1 gap-3 @max-2xl:divide-y">
        {lineas.map((linea) => {
          const insumo = insumos.find(({ id }) => id === linea.ingredient_id)
          // Without an ingredient there is no unit, yet the list must still have a first entry,
          // because the next line reads it. For an ingredient kept in g, the first is kg.
          const unidades = unidadesCaptura(insumo?.unit)
          const unidad = linea.unidad || unidades[0].etiqueta
          const nombre = insumo?.name ?? 'insumo'
          // Starts from the lineas of this render, so a second call in the same event would undo
          // the first: what changes together must go in one cambios, as the whole line from
          // conInsumo does.
          const cambiar = (cambios: Partial<LineaInsumo>) =>
            onCambio(lineas.map((una) => (una.key === linea.key ? { ...una, ...cambios } : una)))
          // The tracks must match the cells: on wide containers five for a purchase and four for a
          // transfer, which has no cost.
          return (
            <li
              key={linea.key}
              className={unirClases(
                'grid grid-cols-[1fr_6rem_2.75rem] items-start gap-2 @max-2xl:not-last:pb-3',
                modo.tipo === 'compra'
                  ? '@md:grid-cols-[2fr_5.5rem_3fr_2.75rem] @2xl:grid-cols-[minmax(0,1fr)_7rem_6rem_11rem_2.75rem]'
                  : '@2xl:grid-cols-[minmax(0,1fr)_7rem_6rem_2.75rem]',
              )}
            >
              <div className="min-w-0 @max-2xl:col-span-full">
                <SelectorBuscable
                  aria-label={insumo ? `Insumo: ${insumo.name}` : 'Insumo'}
                  placeholder="Insumo"
                  valor={linea.ingredient_id || undefined}
                  onCambio={(id) => {
                    // An id that is not in insumos changes nothing. Otherwise the quantity and
                    // cost texts survive and the unit is reset: 2 kg of sugar switched to a soft
                    // drink becomes 2 pza.
                    const elegido = insumos.find((uno) => uno.id === id)
                    if (elegido) cambiar(conInsumo(linea, elegido))
                  }}
                  opciones={opciones}
                />
                {modo.tipo === 'traspaso' && insumo && (
                  <p className="mt-1 text-sm text-muted-foreground tabular-nums">
                    En bodega: {formatearCantidad(hayEnBodega(insumo, modo.existencias), insumo.unit)}
                  </p>
                )}
              </div>
              <EntradaCantidad
                aria-label={`Cantidad de ${nombre}`}
                placeholder="Cantidad"
                valor={linea.cantidad}
                onCambio={(cantidad) => cambiar({ cantidad })}
              />
              <Selector
                aria-label={`Unidad de ${nombre}`}
                valor={unidad}
                onCambio={(elegida) => cambiar({ unidad: elegida })}
                opciones={unidades.map(({ etiqueta }) => ({ valor: etiqueta, etiqueta }))}
              />
              {modo.tipo === 'compra' && (
                <div className="relative @max-md:order-last @max-md:col-span-2">
                  <EntradaCantidad
                    aria-label={`Costo por ${unidad} de ${nombre}`}
                    placeholder={`Costo por ${unidad}`}
                    valor={linea.costo}
                    onCambio={(costo) => cambiar({ costo })}
                    className="not-placeholder-shown:pr-12 not-placeholder-shown:pl-7"
                  />
                  {linea.costo && <PorUnidad unidad={unidad} />}
                </div>
              )}
              <BotonIcono
                icono={Trash2}
                etiqueta={`Quitar ${nombre}`}
                onClick={() => quitar(linea.key)}
                className="text-muted-foreground"
              />
            </li>
          )
        })}
      </ul>
      <Button
        variant="outline"
        onClick={() => onCambio([...lineas, lineaVacia()])}
        className="sm:justify-self-start"
      >
        <Plus aria-hidden />
        Agregar insumo
      </Button>
    </div>
  )
}

/** The unit of the cost: the placeholder says it too, but goes when something is typed. */
function PorUnidad({ unidad }: { readonly unidad: string }) {
  // Lies over the input, so its parent must be positioned and clicks must pass through. It is
  // hidden from screen readers because the field's aria-label already names the unit.
  return (
    <span
      aria-hidden
      className="pointer-events-none absolute inset-y-0 inset-x-3 flex items-center justify-between text-sm text-muted-foreground"
    >
      <span>{simboloDeImportes()}</span>
      <span>/{unidad}</span>
    </span>
  )
}

function hayEnBodega({ id }: InsumoBodega, existencias: readonly ExistenciaBodega[]): number {
  // The quantity is in the ingredient's own unit; an ingredient without a stock row counts as 0.
  return existencias.find(({ ingredient_id }) => ingredient_id === id)?.cantidad ?? 0
}
