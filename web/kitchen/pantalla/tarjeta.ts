import type { ComandaPantalla } from '@/kitchen/comandas/ComandaPantalla.ts'
import type { DatosEstacion } from '@/kitchen/comandas/useDatosEstacion.ts'

export interface TarjetaProps {
  readonly comanda: ComandaPantalla
  /** The round's place among the cards, from 1. */
  readonly lugar: number
  readonly tachados: ReadonlySet<string>
  readonly datos: DatosEstacion
}

/** Sixty cards scroll smoothly only if a tick or a new round draws no other card anew. */
export function seVeIgual<Props extends TarjetaProps>(antes: Props, ahora: Props): boolean {
  const { tachados: deAntes, ...otrasDeAntes } = antes
  const { tachados, ...otras } = ahora
  return (
    Object.entries(otras).every(([nombre, valor]) => Object.is(valor, otrasDeAntes[nombre as never])) &&
    ahora.comanda.items.every(({ id }) => tachados.has(id) === deAntes.has(id))
  )
}

/** `contain`: what changes in one card lays out no other. */
export const estiloTarjeta = 'flex flex-col overflow-hidden rounded-xl border-2 bg-card contain-content'
