import { conCambios, listaConCambios } from '@/core/colecciones/cambios.ts'
import { nuevoUuid } from '@/core/texto/nuevoUuid.ts'
import { type Ingrediente, OPCIONES_UNIDAD, type Unidad } from '@/inventory/insumos/IngredienteSucursal.ts'
import { escribirNumero, leerNumero, revisaLasCantidades, sonNumeros } from '@/ui/leerNumero.ts'

// What the kitchen makes itself: prepared ingredients by a conversion, compound ones by a recipe of batches. Both say
// what goes in and how much comes out.

interface Componente {
  readonly ingredient_id: string
  /** In the ingredient's own unit. */
  readonly quantity: number
}

/** A component as it is typed. */
export interface RenglonPreparado {
  readonly clave: string
  readonly ingredient_id: string | null
  readonly cantidad: string
}

export interface FormaPreparado {
  readonly nombre: string
  readonly unidad: Unidad
  readonly rinde: string
  readonly notas: string
  /** Never empty. */
  readonly renglones: readonly RenglonPreparado[]
}

export interface PreparadoEscrito extends Omit<FormaPreparado, 'rinde' | 'renglones'> {
  readonly rinde: number
  readonly componentes: readonly Componente[]
  /** The cost of one unit of the result. */
  readonly costo: number
}

/** A preparation as it is stored. */
export interface PreparadoLeido {
  readonly nombre: string
  readonly unidad: string
  readonly rinde: number
  readonly notas: string | null
  readonly componentes: readonly Componente[]
}

export const renglonVacio = (): RenglonPreparado => ({
  clave: nuevoUuid(),
  ingredient_id: null,
  cantidad: '',
})

export const preparadoVacio = (): FormaPreparado => ({
  nombre: '',
  unidad: 'g',
  rinde: '1',
  notas: '',
  renglones: [renglonVacio()],
})

/** A unit as a preparation names it; its column takes any text. */
function unidadDe(texto: string): Unidad {
  return OPCIONES_UNIDAD.find(({ valor }) => valor === texto)?.valor ?? 'g'
}

export function formaDePreparado({
  nombre,
  unidad,
  rinde,
  notas,
  componentes,
}: PreparadoLeido): FormaPreparado {
  const renglones = componentes.map(({ ingredient_id, quantity }) => ({
    clave: nuevoUuid(),
    ingredient_id,
    cantidad: escribirNumero(quantity),
  }))
  return {
    nombre,
    unidad: unidadDe(unidad),
    rinde: escribirNumero(rinde),
    notas: notas ?? '',
    renglones: renglones.length > 0 ? renglones : [renglonVacio()],
  }
}

/** What is stored now, with what was changed in `forma` since it read `antes`. */
export function preparadoConCambios(
  ahora: FormaPreparado,
  forma: FormaPreparado,
  antes: FormaPreparado,
): FormaPreparado {
  const renglones = listaConCambios(
    ahora.renglones,
    forma.renglones,
    antes.renglones,
    ({ ingredient_id, cantidad }) => [ingredient_id, cantidad],
  )
  return {
    ...conCambios(ahora, forma, antes),
    renglones: renglones.length > 0 ? renglones : [renglonVacio()],
  }
}

/** The lines that say something; the others are neither saved nor counted. */
export function componentesDe(renglones: readonly RenglonPreparado[]): Componente[] {
  return renglones.flatMap(({ ingredient_id, cantidad }) => {
    const quantity = leerNumero(cantidad)
    return ingredient_id && quantity > 0 ? [{ ingredient_id, quantity }] : []
  })
}

type ConCosto = Pick<Ingrediente, 'id' | 'cost_per_unit'>

/** What the components cost. Units are not converted, and waste does not enter. */
export function costoDeComponentes(
  componentes: readonly Componente[],
  ingredientes: readonly ConCosto[],
): number {
  const costos = new Map(ingredientes.map(({ id, cost_per_unit }) => [id, cost_per_unit ?? 0]))
  return componentes.reduce(
    (suma, { ingredient_id, quantity }) => suma + (costos.get(ingredient_id) ?? 0) * quantity,
    0,
  )
}

export interface TextosDeFalta {
  readonly sinNombre: string
  readonly sinComponentes: string
  readonly sinRinde: string
}

/** What the form says, or what is missing in it. */
export function leerPreparado(
  { rinde: rindeEscrito, renglones, ...forma }: FormaPreparado,
  ingredientes: readonly ConCosto[],
  textos: TextosDeFalta,
): PreparadoEscrito | string {
  const rinde = leerNumero(rindeEscrito)
  const componentes = componentesDe(renglones)
  if (!forma.nombre.trim()) return textos.sinNombre
  if (!sonNumeros(rindeEscrito, ...renglones.map(({ cantidad }) => cantidad))) return revisaLasCantidades()
  if (componentes.length === 0) return textos.sinComponentes
  if (!(rinde > 0)) return textos.sinRinde
  return { ...forma, rinde, componentes, costo: costoDeComponentes(componentes, ingredientes) / rinde }
}
