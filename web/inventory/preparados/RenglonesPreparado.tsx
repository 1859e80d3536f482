/*
 * Draws the editable lines of what goes into a preparation. It keeps no state: each edit, addition
 * or removal builds a new list and hands it to `onCambio`, and the parent passes it back as
 * `renglones`. The last line can't be removed, which keeps the rule that a form has at least one.
 */
import { Plus, Trash2 } from 'lucide-react'
import { SelectorBuscable } from '@/core/seleccion/SelectorBuscable.tsx'
import {
  etiquetasTipoIngrediente,
  type IngredienteSucursal,
} from '@/inventory/insumos/IngredienteSucursal.ts'
import { type RenglonPreparado, renglonVacio } from '@/inventory/preparados/Preparado.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { EntradaCantidad } from '@/ui/CampoCantidad.tsx'

interface RenglonesPreparadoProps {
  readonly titulo: string
  readonly descripcion: string
  /**
   * Each `clave` must be unique, since it is both the React key and the way to find the line being
   * changed.
   */
  readonly renglones: readonly RenglonPreparado[]
  readonly onCambio: (renglones: readonly RenglonPreparado[]) => void
  /** What can go in. */
  readonly ingredientes: readonly IngredienteSucursal[]
}

export function RenglonesPreparado({
  titulo,
  descripcion,
  renglones,
  onCambio,
  ingredientes,
}: RenglonesPreparadoProps) {
  // The type goes beside the name, which tells apart ingredients of different types that share a
  // name.
  const opciones = ingredientes.map(({ id, name, type }) => ({
    valor: id,
    etiqueta: `${name} (${etiquetasTipoIngrediente[type]})`,
  }))
  // Lines are matched by `clave` and not by ingredient, as several can be unchosen or name the
  // same one. The other lines keep their identity.
  const cambiar = (clave: string, cambios: Partial<RenglonPreparado>) =>
    onCambio(renglones.map((uno) => (uno.clave === clave ? { ...uno, ...cambios } : uno)))
  return (
    <fieldset className="grid min-w-0 grid-cols-1 gap-2">
      <div className="flex items-end justify-between gap-3">
        <div>
          <legend className="font-medium">{titulo}</legend>
          <p className="text-sm text-muted-foreground">{descripcion}</p>
        </div>
        <Button variant="outline" size="sm" onClick={() => onCambio([...renglones, renglonVacio()])}>
          <Plus aria-hidden />
          Agregar
        </Button>
      </div>
      {renglones.map(({ clave, ingredient_id, cantidad }) => {
        // Not found for an unchosen line, and also for an ingredient outside the list received.
        // The line stays editable then, with a general label and no unit.
        const ingrediente = ingredientes.find(({ id }) => id === ingredient_id)
        const nombre = ingrediente?.name ?? 'ingrediente'
        return (
          <div key={clave} className="flex items-center gap-2">
            <SelectorBuscable
              aria-label={ingrediente ? `Ingrediente: ${ingrediente.name}` : 'Selecciona un ingrediente'}
              placeholder="Selecciona"
              valor={ingredient_id ?? undefined}
              onCambio={(elegido) => cambiar(clave, { ingredient_id: elegido })}
              opciones={opciones}
              className="min-w-0 flex-1 text-sm"
            />
            <EntradaCantidad
              aria-label={`Cantidad de ${nombre}`}
              placeholder="Cantidad"
              valor={cantidad}
              onCambio={(escrita) => cambiar(clave, { cantidad: escrita })}
              className="w-24"
            />
            <span className="w-8 text-sm text-muted-foreground">{ingrediente?.unit}</span>
            <BotonIcono
              icono={Trash2}
              etiqueta={`Quitar ${nombre}`}
              disabled={renglones.length === 1}
              onClick={() => onCambio(renglones.filter((uno) => uno.clave !== clave))}
              className="-mx-2 text-muted-foreground"
            />
          </div>
        )
      })}
    </fieldset>
  )
}
