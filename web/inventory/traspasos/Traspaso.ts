import type { Fila } from '@/core/backend/Fila.ts'
import { cantidadPorEditar, unidadesCaptura } from '@/core/cantidades/unidades.ts'
import { leerNumero } from '@/ui/leerNumero.ts'

interface ConInsumo {
  readonly ingredient: { readonly name: string; readonly unit: string }
}

type RenglonTraspaso = Pick<
  Fila<'traspaso_items'>,
  'id' | 'cantidad_enviada' | 'cantidad_recibida' | 'costo_unitario'
> &
  ConInsumo

/** What the warehouse has sent to a branch. */
export type Traspaso = Pick<
  Fila<'traspasos'>,
  'id' | 'folio' | 'estado' | 'notas_recepcion' | 'enviado_at'
> & {
  readonly branch: { readonly name: string } | null
  readonly items: readonly RenglonTraspaso[]
}

/** With what arrived of it, where that is put right. */
type RenglonPorRecibir = Pick<RenglonTraspaso, 'id' | 'cantidad_enviada'> &
  Partial<Pick<RenglonTraspaso, 'cantidad_recibida'>> &
  ConInsumo

export type TraspasoPorRecibir = Pick<Fila<'traspasos'>, 'id' | 'folio' | 'enviado_at' | 'notas'> & {
  readonly items: readonly RenglonPorRecibir[]
}

const TOLERANCIA = 0.0001

export function tieneDiferencia({
  cantidad_enviada,
  cantidad_recibida,
}: Pick<RenglonTraspaso, 'cantidad_enviada' | 'cantidad_recibida'>): boolean {
  return cantidad_recibida !== null && Math.abs(cantidad_recibida - cantidad_enviada) > TOLERANCIA
}

export function valorDeTraspaso({ items }: Pick<Traspaso, 'items'>): number {
  return items.reduce((suma, uno) => suma + uno.cantidad_enviada * uno.costo_unitario, 0)
}

/** What arrived of each line, as typed in its first unit. */
type Llegada = Readonly<Record<number, string>>

/** At first, what was sent; later, what was said to have arrived. */
export function llegadaCompleta(items: readonly RenglonPorRecibir[]): Llegada {
  return Object.fromEntries(
    items.map(({ id, cantidad_enviada, cantidad_recibida, ingredient }) => [
      id,
      cantidadPorEditar(cantidad_recibida ?? cantidad_enviada, ingredient.unit),
    ]),
  )
}

/** In the ingredient's own unit. `NaN` for what is no number; an empty field says that nothing arrived. */
export function cantidadLlegada({ id, ingredient }: RenglonPorRecibir, llegada: Llegada): number {
  const escrita = leerNumero(llegada[id] ?? '') * unidadesCaptura(ingredient.unit)[0].factor
  return Number.isNaN(escrita) ? escrita : Math.max(0, escrita)
}
