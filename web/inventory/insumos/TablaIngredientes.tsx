/*
 * Draws the ingredients as a table whose columns drop out as the container narrows, with type and
 * minimum moving under the name. The rows come already filtered; useHastaLaVista decides how many
 * of them are drawn, and each row works out its yield, net stock and warning colour from its own
 * fields. The table changes nothing itself: its buttons hand the whole ingredient to the
 * callbacks.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { formatearCantidad, formatearCostoUnidad } from '@/core/cantidades/unidades.ts'
import {
  etiquetasTipoIngrediente,
  haceFalta,
  type Ingrediente,
  type IngredienteSucursal,
  tieneMerma,
} from '@/inventory/insumos/IngredienteSucursal.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { Insignia, type TonoInsignia } from '@/ui/Insignia.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useHastaLaVista } from '@/ui/useHastaLaVista.tsx'

interface TablaIngredientesProps {
  /**
   * Undefined shows the skeleton; an empty list draws the headings without rows, so the caller
   * shows its own message for that case.
   */
  readonly ingredientes: readonly IngredienteSucursal[] | undefined
  /** The search that these ingredients answer; empty without one. */
  readonly busqueda: string
  /**
   * Offered for base ingredients only.
   */
  readonly onEditar: (ingrediente: IngredienteSucursal) => void
  /**
   * Offered for each type of ingredient. It is called straight from the click, so any question
   * beforehand is up to the caller.
   */
  readonly onEliminar: (ingrediente: IngredienteSucursal) => void
}

/**
 * The Record type demands a tone for each type of ingredient, so a new type does not compile until
 * it has one here.
 */
const TONOS: Readonly<Record<Ingrediente['type'], TonoInsignia>> = {
  base: 'neutro',
  prepared: 'info',
  compound: 'exito',
}

/** What the branch has of everything. On a phone a row keeps what is asked for at the shelf. */
export function TablaIngredientes({ ingredientes, busqueda, onEditar, onEliminar }: TablaIngredientesProps) {
  // Called before the early return, because React needs the same hooks in the same order on each
  // render; hence the empty list while there is nothing to show.
  const { visibles, fin } = useHastaLaVista(ingredientes ?? [], busqueda)
  // Comes after the hook, and tests the prop rather than visibles, which cannot tell loading from
  // empty.
  if (!ingredientes) return <EsqueletoLista />
  return (
    <Tabla>
      <thead>
        <tr>
          <CeldaTitulo>Nombre</CeldaTitulo>
          <CeldaTitulo className="@max-2xl:hidden">Tipo</CeldaTitulo>
          <CeldaTitulo className="text-right">Stock Bruto</CeldaTitulo>
          <CeldaTitulo className="text-right @max-4xl:hidden">Rendimiento</CeldaTitulo>
          <CeldaTitulo className="text-right @max-4xl:hidden">Stock Neto</CeldaTitulo>
          <CeldaTitulo className="text-right @max-2xl:hidden">Mínimo</CeldaTitulo>
          <CeldaTitulo className="text-right @max-2xl:hidden">Costo/Unidad</CeldaTitulo>
          <CeldaTitulo className="@max-5xl:hidden">Proveedor</CeldaTitulo>
          <CeldaTitulo className="text-right">Acciones</CeldaTitulo>
        </tr>
      </thead>
      <tbody>
        {visibles.map((ingrediente) => {
          // The stock turns red through haceFalta: at 500 with a minimum of 500 it does, below
          // zero it does even without a minimum, and at exactly 0 without a minimum it does not.
          const { id, name, type, unit, current_stock, min_stock_alert, cost_per_unit, supplier } =
            ingrediente
          // True only for a base ingredient with a yield below 1. With 1000 g and a yield of 0.666
          // the row shows 67% but a net stock worked out from 666 g, as only the percentage is
          // rounded to a whole number here. Without loss it shows 100% and a dash, since net and
          // gross would be the same.
          const merma = tieneMerma(ingrediente)
          // A minimum of 0 counts as none, like null: the column then shows a dash, and the line
          // under the name leaves it out.
          const minimo = min_stock_alert ? formatearCantidad(min_stock_alert, unit) : null
          return (
            <Fila key={id}>
              <Celda className="font-medium">
                {name}
                <span className="block text-xs font-normal text-muted-foreground @2xl:hidden">
                  {etiquetasTipoIngrediente[type]}
                  {minimo && ` · Mínimo ${minimo}`}
                </span>
              </Celda>
              <Celda className="@max-2xl:hidden">
                <Insignia tono={TONOS[type]}>{etiquetasTipoIngrediente[type]}</Insignia>
              </Celda>
              <Celda
                className={unirClases(
                  'text-right font-semibold whitespace-nowrap max-sm:pl-0',
                  haceFalta(ingrediente) && 'text-destructive',
                )}
              >
                {formatearCantidad(current_stock, unit)}
              </Celda>
              <Celda className="text-right text-muted-foreground @max-4xl:hidden">
                {merma ? `${(ingrediente.yield_factor * 100).toFixed(0)}%` : '100%'}
              </Celda>
              <Celda className="text-right whitespace-nowrap text-muted-foreground @max-4xl:hidden">
                {merma ? formatearCantidad(current_stock * ingrediente.yield_factor, unit) : '-'}
              </Celda>
              <Celda className="text-right whitespace-nowrap @max-2xl:hidden">{minimo ?? '-'}</Celda>
              <Celda className="text-right whitespace-nowrap @max-2xl:hidden">
                {cost_per_unit === null ? '-' : formatearCostoUnidad(cost_per_unit, unit)}
              </Celda>
              <Celda
                className="max-w-48 truncate text-muted-foreground @max-5xl:hidden"
                title={supplier?.name}
              >
                {supplier?.name ?? '-'}
              </Celda>
              <Celda className="py-1 text-right whitespace-nowrap max-sm:pr-1 max-sm:pl-0">
                {/* Prepared and compound ones are edited through what they are made of. */}
                {type === 'base' && (
                  <BotonIcono
                    icono={Pencil}
                    title="Editar"
                    className="text-muted-foreground"
                    etiqueta={`Editar ${name}`}
                    onClick={() => onEditar(ingrediente)}
                  />
                )}
                <BotonIcono
                  icono={Trash2}
                  title="Eliminar"
                  className="text-muted-foreground"
                  etiqueta={`Eliminar ${name}`}
                  onClick={() => onEliminar(ingrediente)}
                />
              </Celda>
            </Fila>
          )
        })}
        {fin}
      </tbody>
    </Tabla>
  )
}
