import { limpiarIndicaciones } from '@/core/texto/limpiarIndicaciones.ts'

/** What a call's order says to whoever calls the customer back. No cook can do anything about it. */
const PARA_QUIEN_LLAMA = 'dirección sin ubicar en mapa'

/**
 * What the kitchen has to mind in all that an account orders. An allergy is the guests', not the ticket's on which somebody
 * wrote it: `notas` are those of all the account's orders.
 */
export function juntarIndicaciones(notas: readonly (string | null | undefined)[]): string {
  return [...new Set(notas.map(limpiarIndicaciones))]
    .filter((nota) => nota && nota !== PARA_QUIEN_LLAMA)
    .join(' · ')
}
