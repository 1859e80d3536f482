import { enOtraUnidad } from '@/core/cantidades/unidades.ts'
import type { Insumo, Partida, Sugerencia } from '@/finance/gastos/desglose/Partida.ts'
import { escribirNumero, leerNumero } from '@/ui/leerNumero.ts'

export const INSUMO_NUEVO = 'nuevo'

const UNIDADES = ['g', 'ml', 'pza'] as const
export type UnidadNueva = (typeof UNIDADES)[number]

/** How a line enters the stock: as which ingredient, and how much of it. */
export interface EntradaDePartida {
  /** An ingredient's id, or `INSUMO_NUEVO`. */
  readonly insumo: string
  readonly nombre: string
  readonly unidad: UnidadNueva
  readonly cantidad: string
}

/** What the form proposes at first. */
export function entradaSugerida(
  { description, suggestion }: Pick<Partida, 'description' | 'suggestion'>,
  insumos: readonly Insumo[],
): EntradaDePartida {
  const { ingrediente, nombre_sugerido, unidad_sugerida, cantidad_inventario } = (suggestion ??
    {}) as Sugerencia
  const buscado = (ingrediente || nombre_sugerido)?.toLocaleLowerCase('es')
  return {
    insumo: insumos.find(({ name }) => name.toLocaleLowerCase('es') === buscado)?.id ?? INSUMO_NUEVO,
    nombre: nombre_sugerido || ingrediente || description,
    unidad: UNIDADES.find((unidad) => unidad === unidad_sugerida) ?? 'g',
    cantidad: cantidad_inventario ? escribirNumero(cantidad_inventario) : '',
  }
}

/** In which unit the quantity is asked for. */
export const unidadDeEntrada = ({ insumo, unidad }: EntradaDePartida, insumos: readonly Insumo[]): string =>
  insumo === INSUMO_NUEVO ? unidad : insumos.find(({ id }) => id === insumo)?.unit || 'g'

/**
 * What somebody changes of an entry. The proposed quantity follows its unit: 20000 g would enter as 20000 kg once another
 * ingredient is chosen. What he has typed himself stays.
 */
export function cambiarEntrada(
  entrada: EntradaDePartida,
  cambios: Partial<EntradaDePartida>,
  sugerida: EntradaDePartida,
  insumos: readonly Insumo[],
): EntradaDePartida {
  const propuesta = (una: EntradaDePartida) => {
    const [de, a] = [unidadDeEntrada(sugerida, insumos), unidadDeEntrada(una, insumos)]
    const cantidad = enOtraUnidad(leerNumero(sugerida.cantidad), de, a)
    return cantidad ? escribirNumero(cantidad) : ''
  }
  const nueva = { ...entrada, ...cambios }
  return nueva.cantidad === propuesta(entrada) ? { ...nueva, cantidad: propuesta(nueva) } : nueva
}
