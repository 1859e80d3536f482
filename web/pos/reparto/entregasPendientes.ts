/*
 * Hands cuantos a count together with the singular and plural wording for pending deliveries.
 */
import { cuantos } from '@/core/texto/cuantos.ts'
export function entregasPendientes(cuantas: number): string {
  return cuantos(cuantas, 'entrega pendiente', 'entregas pendientes')
}
