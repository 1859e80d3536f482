/*
 * Lists the conversions, each with what goes in, what comes out and its cost, and lets them be
 * created, edited and deleted. The component keeps no copy of the data: it draws its props and
 * calls onCambio after a deletion or a save, leaving the new reading to its owner. Creating and
 * editing share DialogoPreparado, deleting goes through borrarPreparado, and both are told by
 * CONVERSION which kind they deal with. porEditar gives the dialog its starting values, and the
 * same shape again when releer fetches them anew.
 */
import { ArrowRight, Pencil, Plus, Shuffle, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { formatearCostoUnidad, formatearMedida } from '@/core/cantidades/unidades.ts'
import type { IngredienteSucursal } from '@/inventory/insumos/IngredienteSucursal.ts'
import { borrarPreparado } from '@/inventory/preparados/borrarPreparado.ts'
import { CONVERSION } from '@/inventory/preparados/ClaseDePreparado.ts'
import { type Conversion, leerConversiones } from '@/inventory/preparados/Conversion.ts'
import { DialogoPreparado } from '@/inventory/preparados/DialogoPreparado.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

interface ConversionesProps {
  /**
   * Undefined while not read yet, which shows the skeleton; an empty list shows the empty state
   * instead.
   */
  readonly conversiones: readonly Conversion[] | undefined
  /**
   * Needed by the form, so creating and editing wait for it; the list itself and deleting do not.
   */
  readonly ingredientes: readonly IngredienteSucursal[] | undefined
  readonly onCambio: () => void
}

/** How raw ingredients become prepared ones. */
export function Conversiones({ conversiones, ingredientes, onCambio }: ConversionesProps) {
  // Three states in one value: null is closed, 'nueva' opens an empty form, and a conversion opens
  // the form filled with it.
  const [abierta, setAbierta] = useState<Conversion | 'nueva' | null>(null)

  async function eliminar(conversion: Conversion): Promise<void> {
    // The text warns about the resulting ingredient because deleting a conversion concerns more
    // than its own row.
    const hecho = await borrarPreparado(CONVERSION, conversion, {
      titulo: '¿Estás seguro de eliminar esta conversión?',
      texto: 'El ingrediente resultante también se eliminará.',
      hecho: 'Conversión eliminada',
      falla: 'Error al eliminar conversión',
    })
    // Without success nothing has to be read again, so the list stays as it is.
    if (hecho) onCambio()
  }

  // The dialog receives null for a new conversion and the output of porEditar for an existing one.
  // In a narrow container input and result stand one above the other, and the arrow is turned by
  // 90 degrees to point down.
  return (
    <Seccion
      titulo="Factores de Conversión"
      descripcion="Define cómo los ingredientes cambian al procesarse (ej: arroz crudo + agua → arroz cocido)"
      accion={
        // Disabled until the ingredients are there, from which the form takes its costs.
        <Button disabled={!ingredientes} onClick={() => setAbierta('nueva')} className="max-sm:w-full">
          <Plus aria-hidden />
          Nueva Conversión
        </Button>
      }
    >
      {!conversiones ? (
        <EsqueletoLista filas={2} />
      ) : conversiones.length === 0 ? (
        <EstadoVacio icono={Shuffle} titulo="No hay conversiones registradas" />
      ) : (
        <ul className="grid gap-3">
          {conversiones.map((conversion) => (
            <li key={conversion.id} className="flex flex-col gap-2 rounded-xl border bg-card p-4 sm:flex-row">
              <div className="grid min-w-0 flex-1 gap-3">
                <div className="grid items-start gap-3 @2xl:grid-cols-[1fr_auto_1fr]">
                  <div className="grid justify-items-start gap-1.5">
                    <Insignia>Entrada</Insignia>
                    <p>{entradasDe(conversion)}</p>
                  </div>
                  <ArrowRight
                    aria-hidden
                    className="size-5 self-center text-muted-foreground @max-2xl:rotate-90"
                  />
                  <div className="grid justify-items-start gap-1.5">
                    <Insignia tono="exito">Resultado</Insignia>
                    <Resultado conversion={conversion} />
                  </div>
                </div>
                {conversion.notes && (
                  <p className="text-sm text-pretty text-muted-foreground">{conversion.notes}</p>
                )}
              </div>
              <div className="-mr-2 flex self-end sm:self-start">
                <BotonIcono
                  icono={Pencil}
                  disabled={!ingredientes}
                  etiqueta={`Editar ${conversion.result_name}`}
                  onClick={() => setAbierta(conversion)}
                />
                <BotonIcono
                  icono={Trash2}
                  etiqueta={`Eliminar ${conversion.result_name}`}
                  onClick={() => void eliminar(conversion)}
                />
              </div>
            </li>
          ))}
        </ul>
      )}
      {abierta && ingredientes && (
        <DialogoPreparado
          clase={CONVERSION}
          preparado={abierta === 'nueva' ? null : porEditar(abierta)}
          ingredientes={ingredientes}
          releer={releer}
          onGuardado={onCambio}
          onCerrar={() => setAbierta(null)}
        />
      )}
    </Seccion>
  )
}

/**
 * Puts what goes in into one line of text, each ingredient measured in its own unit.
 */
function entradasDe({ inputs, source_ingredient, source_quantity }: Conversion): string {
  // A conversion without input rows is described by its own source_ingredient and source_quantity.
  // Should that ingredient be null, unit and name become empty, and trim removes the space left
  // over.
  if (inputs.length === 0) {
    return `${formatearMedida(source_quantity, source_ingredient?.unit ?? '')} ${source_ingredient?.name ?? ''}`.trim()
  }
  // Two inputs give two parts with one ' + ' between them; a single input gets no sign.
  return inputs
    .map(({ quantity, ingredient }) => `${formatearMedida(quantity, ingredient.unit)} ${ingredient.name}`)
    .join(' + ')
}

/**
 * Name and unit come from the linked ingredient where there is one, so a later renaming shows
 * here; the copies on the conversion are the fallback.
 */
function Resultado({ conversion }: { readonly conversion: Conversion }) {
  const { result_ingredient, result_quantity, result_name, result_unit } = conversion
  // Quantity and cost must use the same unit, or the price in brackets would not belong to the
  // amount before it.
  const unidad = result_ingredient?.unit ?? result_unit
  return (
    <p>
      {formatearMedida(result_quantity, unidad)} {result_ingredient?.name ?? result_name}{' '}
      <span className="text-sm text-muted-foreground tabular-nums">
        ({formatearCostoUnidad(result_ingredient?.cost_per_unit, unidad)})
      </span>
    </p>
  )
}

/**
 * Brings a conversion into the shape the dialog edits. The ids stay outside leido, which holds
 * only what the form shows, and each input is cut down to its ingredient's id and quantity. Name
 * and unit follow the same preference as in Resultado, so form and list agree.
 */
function porEditar(conversion: Conversion) {
  const { id, result_ingredient, result_name, result_unit, result_quantity, notes, inputs } = conversion
  return {
    id,
    resultado: conversion.result_ingredient_id,
    leido: {
      nombre: result_ingredient?.name ?? result_name,
      unidad: result_ingredient?.unit ?? result_unit,
      rinde: result_quantity,
      notas: notes,
      componentes: inputs.map(({ ingredient_id, quantity }) => ({ ingredient_id, quantity })),
    },
  }
}

/**
 * Reads all conversions again and picks out one, so the dialog gets its current state and not the
 * one from the list. A failed reading rejects and is left to the caller.
 */
async function releer(cual: string) {
  const conversion = (await leerConversiones()).find(({ id }) => id === cual)
  // Gives undefined when the conversion no longer exists, which the caller must tell apart from a
  // found one.
  return conversion && porEditar(conversion)
}
