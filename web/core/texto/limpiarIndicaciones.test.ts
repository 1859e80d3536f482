/*
 * Checks that the bot's signature goes from an order's notes whether it stands before or after the
 * customer's words, that stray dashes and bars at the ends go too, and that null becomes an empty
 * text.
 */
import { expect, test } from 'vitest'
import { limpiarIndicaciones } from '@/core/texto/limpiarIndicaciones.ts'

test.each([
  [null, ''],
  ['Sin cebolla — Pedido por Agente Bot (WhatsApp)', 'Sin cebolla'],
  ['pedido levantado por el Agente Bot(WhatsApp) | Tocar el timbre', 'Tocar el timbre'],
  [' — Portón negro | ', 'Portón negro'],
])('%j leaves %j', (notas, indicaciones) => {
  expect(limpiarIndicaciones(notas)).toBe(indicaciones)
})
