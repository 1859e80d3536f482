/*
 * Holds what differs between the two kinds of prepared ingredient as data: table, types, wording
 * and cost lines. Shared code takes one of the two objects as a parameter and needs no branches of
 * its own; the conversions screen, for instance, passes CONVERSION both to its dialog and to
 * borrarPreparado. ClaseBase checks that each object is complete, and their literal types make up
 * the exported union.
 */
import { formatearCostoUnidad, unidadesCaptura } from '@/core/cantidades/unidades.ts'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import type { Ingrediente } from '@/inventory/insumos/IngredienteSucursal.ts'
import type { TextosDeFalta } from '@/inventory/preparados/Preparado.ts'

// The two ways in which the kitchen makes an ingredient are kept in tables of their own and told in words of their own.
// Everything else about them is the same.

interface ClaseBase {
  readonly tabla: 'ingredient_conversions' | 'compound_recipes'
  readonly tipo: Ingrediente['type']
  /**
   * A compound is listed for recipes only; a conversion names just base and prepared ones.
   */
  readonly admite: readonly Ingrediente['type'][]
  readonly nombre: string
  /** How a message about one of this kind begins. */
  readonly sujeto: string
  readonly crear: string
  readonly descripcion: string
  readonly resultado: string
  readonly ejemplo: string
  /**
   * The labels in these tuples are documentation only: the order of the two texts is what counts.
   */
  readonly entradas: readonly [titulo: string, ayuda: string]
  readonly notas: readonly [etiqueta: string, ejemplo: string]
  /** What is shown of the cost while the form is being filled in. */
  readonly costos: (
    total: number,
    porUnidad: number,
    unidad: string,
  ) => readonly (readonly [que: string, cuanto: string])[]
  readonly falta: TextosDeFalta
  /**
   * One text for each step of saving that can fail, so the message tells how far it got;
   * inesperada is for the rest.
   */
  readonly falla: {
    readonly crearResultado: string
    readonly cambiarResultado: string
    readonly crear: string
    readonly cambiar: string
    readonly componentes: string
    readonly inesperada: string
  }
}

/**
 * With "as const satisfies" the object is checked against ClaseBase yet keeps its literal types,
 * so tabla remains one exact table name instead of widening to both.
 */
export const CONVERSION = {
  tabla: 'ingredient_conversions',
  tipo: 'prepared',
  admite: ['base', 'prepared'],
  nombre: 'Conversión',
  sujeto: 'Conversión',
  crear: 'Crear Conversión',
  descripcion:
    'Define cómo uno o más ingredientes se transforman en un nuevo ingrediente preparado. Ej: 1kg arroz crudo + 2L agua → 2.5kg arroz cocido',
  resultado: 'Ingrediente que se creará',
  ejemplo: 'Ej: Arroz Cocido',
  entradas: ['Entrada', 'Ingredientes que se usan'],
  notas: ['Notas', 'Instrucciones de preparación, tiempos de cocción, etc.'],
  // The total is left out on purpose of the signature: a conversion shows a single line, the cost
  // per unit.
  costos: (_total, porUnidad, unidad) => [['Costo', formatearCostoUnidad(porUnidad, unidad)]],
  falta: {
    sinNombre: 'Ingresa el nombre del ingrediente resultante',
    sinComponentes: 'Agrega al menos un ingrediente de entrada',
    sinRinde: 'La cantidad resultante debe ser mayor a 0',
  },
  falla: {
    crearResultado: 'Error al crear ingrediente resultante',
    cambiarResultado: 'Error al actualizar ingrediente resultante',
    crear: 'Error al crear conversión',
    cambiar: 'Error al actualizar conversión',
    componentes: 'Error al guardar ingredientes de entrada',
    inesperada: 'Error inesperado al guardar conversión',
  },
} as const satisfies ClaseBase

export const RECETA_COMPUESTA = {
  tabla: 'compound_recipes',
  tipo: 'compound',
  admite: ['base', 'prepared', 'compound'],
  nombre: 'Receta Compuesta',
  sujeto: 'Receta',
  crear: 'Crear Receta',
  descripcion:
    'Crea un ingrediente compuesto combinando ingredientes base y/o preparados. Ej: Mayonesa + Chipotle = Aderezo Chipotle',
  resultado: 'Ingrediente compuesto que se creará',
  ejemplo: 'Ej: Aderezo Chipotle',
  entradas: ['Ingredientes', 'Componentes de la receta'],
  notas: ['Notas de preparación', 'Instrucciones de preparación...'],
  // Shows two lines, the total and the cost per unit of capture. porUnidad is scaled by that
  // unit's factor: 0.02 with a factor of 1000 is shown as 20.
  costos: (total, porUnidad, unidad) => {
    // Takes the first unit of capture and relies on there being at least one.
    const [{ etiqueta, factor }] = unidadesCaptura(unidad)
    return [
      ['Costo total de ingredientes', formatearImporte(total)],
      [`Costo por ${etiqueta}`, formatearImporte(porUnidad * factor)],
    ]
  },
  falta: {
    sinNombre: 'Ingresa el nombre del ingrediente compuesto',
    sinComponentes: 'Agrega al menos un ingrediente',
    sinRinde: 'La cantidad que produce debe ser mayor a 0',
  },
  falla: {
    crearResultado: 'Error al crear ingrediente compuesto',
    cambiarResultado: 'Error al actualizar ingrediente compuesto',
    crear: 'Error al crear receta',
    cambiar: 'Error al actualizar receta',
    componentes: 'Error al guardar ingredientes de la receta',
    inesperada: 'Error inesperado al guardar receta',
  },
} as const satisfies ClaseBase

/**
 * A check of tabla or tipo narrows this union to one of the two objects.
 */
export type ClaseDePreparado = typeof CONVERSION | typeof RECETA_COMPUESTA
