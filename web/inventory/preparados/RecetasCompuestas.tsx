/*
 * Lists the compound recipes and opens the dialogs that edit or produce them. The parent owns the
 * data: the component holds only which recipe is unfolded and which dialog is open, and asks for a
 * new read through its callbacks. For editing, `porEditar` turns a recipe into the shape that the
 * form understands, and `releer` uses the same conversion on a fresh read, so both copies can be
 * compared field by field.
 */
import { ChevronDown, CookingPot, Factory, Pencil, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { formatearCantidad, formatearCostoUnidad, formatearMedida } from '@/core/cantidades/unidades.ts'
import type { IngredienteSucursal } from '@/inventory/insumos/IngredienteSucursal.ts'
import { borrarPreparado } from '@/inventory/preparados/borrarPreparado.ts'
import { RECETA_COMPUESTA } from '@/inventory/preparados/ClaseDePreparado.ts'
import { DialogoPreparado } from '@/inventory/preparados/DialogoPreparado.tsx'
import { leerRecetasCompuestas, type RecetaCompuesta } from '@/inventory/preparados/RecetaCompuesta.ts'
import { DialogoProduccion } from '@/inventory/produccion/DialogoProduccion.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface RecetasCompuestasProps {
  /**
   * Undefined while there is nothing to show yet, which draws the skeleton; an empty list draws
   * the empty state instead.
   */
  readonly recetas: readonly RecetaCompuesta[] | undefined
  /**
   * While undefined, creating and editing are disabled and no stock is shown, but recipes can
   * still be unfolded, produced and deleted.
   */
  readonly ingredientes: readonly IngredienteSucursal[] | undefined
  readonly branchId: string | null
  /**
   * Asks the parent to read again, after a deletion and after a save that returned, whether it
   * succeeded or not.
   */
  readonly onCambio: () => void
  readonly onProducido: () => void
}

/**
 * What the one open dialog works on. Editing with a null recipe makes a new one, while producing
 * needs an existing recipe. Keeping both in one state means that they can't be open together.
 */
type Dialogo =
  | { readonly tipo: 'editar'; readonly receta: RecetaCompuesta | null }
  | { readonly tipo: 'producir'; readonly receta: RecetaCompuesta }

/** Ingredients that are mixed in batches, and their production. */
export function RecetasCompuestas({
  recetas,
  ingredientes,
  branchId,
  onCambio,
  onProducido,
}: RecetasCompuestasProps) {
  // The id of the unfolded recipe, not the recipe itself, so it stays unfolded when the list is
  // read again. Unfolding another one folds it.
  const [desplegada, setDesplegada] = useState<string | null>(null)
  const [dialogo, setDialogo] = useState<Dialogo | null>(null)
  const cerrar = () => setDialogo(null)

  async function eliminar(receta: RecetaCompuesta): Promise<void> {
    const hecho = await borrarPreparado(RECETA_COMPUESTA, receta, {
      titulo: '¿Estás seguro de eliminar esta receta?',
      texto: 'El ingrediente compuesto también se eliminará.',
      hecho: 'Receta eliminada',
      falla: 'Error al eliminar receta',
    })
    // False means that the question was declined or the deletion failed. The list is left as it is
    // in both cases, and `borrarPreparado` has already told the user about a failure.
    if (hecho) onCambio()
  }

  return (
    <>
      <div className="mb-4 flex justify-end">
        <Button
          disabled={!ingredientes}
          onClick={() => setDialogo({ tipo: 'editar', receta: null })}
          className="max-sm:w-full"
        >
          <Plus aria-hidden />
          Nueva Receta Compuesta
        </Button>
      </div>
      {!recetas ? (
        <EsqueletoLista filas={3} />
      ) : recetas.length === 0 ? (
        <Tarjeta>
          <EstadoVacio icono={CookingPot} titulo="No hay recetas compuestas registradas" />
        </Tarjeta>
      ) : (
        <ul className="grid gap-3">
          {recetas.map((receta) => (
            <li key={receta.id} className="rounded-xl border bg-card">
              <div className="flex flex-wrap items-center gap-2 p-2">
                <button
                  type="button"
                  aria-expanded={desplegada === receta.id}
                  onClick={() => setDesplegada(desplegada === receta.id ? null : receta.id)}
                  className="group flex min-h-14 min-w-0 flex-1 basis-64 items-center gap-3 rounded-lg px-2 text-left hover:bg-accent/50"
                >
                  <ChevronDown
                    aria-hidden
                    className="size-4 shrink-0 text-muted-foreground transition-transform group-aria-expanded:rotate-180"
                  />
                  <Encabezado
                    receta={receta}
                    stock={ingredientes?.find(({ id }) => id === receta.result_ingredient_id)?.current_stock}
                  />
                </button>
                <div className="flex items-center max-sm:w-full">
                  <Button
                    variant="outline"
                    size="sm"
                    disabled={!receta.result_ingredient}
                    onClick={() => setDialogo({ tipo: 'producir', receta })}
                    className="pointer-coarse:h-11 max-sm:flex-1"
                  >
                    <Factory aria-hidden />
                    Producir
                  </Button>
                  <BotonIcono
                    icono={Pencil}
                    disabled={!ingredientes}
                    title="Editar"
                    etiqueta={`Editar ${nombreDe(receta)}`}
                    onClick={() => setDialogo({ tipo: 'editar', receta })}
                  />
                  <BotonIcono
                    icono={Trash2}
                    title="Eliminar"
                    etiqueta={`Eliminar ${nombreDe(receta)}`}
                    onClick={() => void eliminar(receta)}
                  />
                </div>
              </div>
              {desplegada === receta.id && <Detalle receta={receta} />}
            </li>
          ))}
        </ul>
      )}
      {dialogo?.tipo === 'editar' && ingredientes && (
        <DialogoPreparado
          clase={RECETA_COMPUESTA}
          preparado={dialogo.receta && porEditar(dialogo.receta)}
          ingredientes={ingredientes}
          releer={releer}
          onGuardado={onCambio}
          onCerrar={cerrar}
        />
      )}
      {dialogo?.tipo === 'producir' && (
        <DialogoProduccion
          recipe={dialogo.receta}
          branchId={branchId}
          onProductionComplete={onProducido}
          onCerrar={cerrar}
        />
      )}
    </>
  )
}

interface ConReceta {
  readonly receta: RecetaCompuesta
}

/**
 * The ingredient's own name goes first, because it may have been renamed since; the name kept in
 * the recipe serves when the ingredient is gone.
 */
const nombreDe = ({ result_ingredient, result_name }: RecetaCompuesta) =>
  result_ingredient?.name ?? result_name
/**
 * Follows the same order as the name, so the amounts shown and the form opened by `porEditar`
 * agree on the unit.
 */
const unidadDeReceta = ({ result_ingredient, result_unit }: RecetaCompuesta) =>
  result_ingredient?.unit ?? result_unit

interface EncabezadoProps extends ConReceta {
  /** What the branch has of it. */
  readonly stock: number | undefined
}

function Encabezado({ receta, stock }: EncabezadoProps) {
  // `resultado` can be null, so its cost is read with `?.`; the yield belongs to the recipe and is
  // there regardless.
  const { result_ingredient: resultado, yield_quantity } = receta
  const unidad = unidadDeReceta(receta)
  return (
    <>
      <span className="min-w-0 flex-1">
        <span className="block font-medium">{nombreDe(receta)}</span>
        <span className="block text-sm text-muted-foreground tabular-nums">
          Costo: {formatearCostoUnidad(resultado?.cost_per_unit, unidad)}
          {stock !== undefined && ` · Stock: ${formatearCantidad(stock, unidad)}`}
        </span>
      </span>
      <Insignia className="tabular-nums">{formatearMedida(yield_quantity, unidad)}</Insignia>
    </>
  )
}

/**
 * Quantities are written in the unit of each ingredient, as they are stored. The key is the id of
 * the line, so an ingredient that appears twice gives two separate items.
 */
function Detalle({ receta: { ingredients, preparation_notes } }: ConReceta) {
  return (
    <div className="grid gap-3 border-t px-5 py-4 text-sm">
      <ul className="grid gap-1 tabular-nums">
        {ingredients.map(({ id, quantity, ingredient }) => (
          <li key={id}>
            {formatearMedida(quantity, ingredient.unit)} de {ingredient.name}
          </li>
        ))}
      </ul>
      {preparation_notes && (
        <p className="text-pretty whitespace-pre-line text-muted-foreground">{preparation_notes}</p>
      )}
    </div>
  )
}

/**
 * Components are cut down to the id and the quantity, because `guardarPreparado` sends this
 * `leido` back as the copy that the form started from. The joined ingredient and the line id are
 * no part of that copy.
 */
function porEditar(receta: RecetaCompuesta) {
  return {
    id: receta.id,
    resultado: receta.result_ingredient_id,
    leido: {
      nombre: nombreDe(receta),
      unidad: unidadDeReceta(receta),
      rinde: receta.yield_quantity,
      notas: receta.preparation_notes,
      componentes: receta.ingredients.map(({ ingredient_id, quantity }) => ({ ingredient_id, quantity })),
    },
  }
}

/**
 * Reads from the backend and not from the `recetas` already on screen, which may be the outdated
 * copy. It gives undefined when the recipe no longer exists; a failed read is thrown, and the save
 * in `DialogoPreparado` catches it.
 */
async function releer(cual: string) {
  const receta = (await leerRecetasCompuestas()).find(({ id }) => id === cual)
  return receta && porEditar(receta)
}
