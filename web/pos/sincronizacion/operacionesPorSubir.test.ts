import { expect, test } from 'vitest'
import type { OperacionCola } from '@/pos/cola/OperacionCola.ts'
import { cobro, pedido, retiro, ronda } from '@/pos/cola/pruebas/operaciones.ts'
import {
  etiquetaSincronizacion,
  motivoDeRechazo,
  necesitaPin,
  notaPendiente,
  preguntaDescartar,
} from '@/pos/sincronizacion/operacionesPorSubir.ts'

const op = (nueva: object, datos: Partial<OperacionCola> = {}) =>
  ({ op_id: 'x', depende_de: [], error: null, ...nueva, ...datos }) as unknown as OperacionCola

test('the badge counts what waits and what was refused', () => {
  expect(etiquetaSincronizacion(1, 2)).toBe('1 pendiente · 2 por resolver')
  expect(etiquetaSincronizacion(4, 0)).toBe('4 pendientes')
  expect(etiquetaSincronizacion(0, 0)).toBe('Sin internet')
})

test.each([
  [cobro(['p']), 'pide_encargado', true],
  [pedido('p'), 'pin_equivocado', true],
  [cobro(['p']), 'caja_cerrada', false],
  [retiro('s'), 'pin_equivocado', false],
])('a new PIN is asked for only where the refused one was the reason', (nueva, pista, pide) => {
  expect(necesitaPin(op(nueva, { error: 'Se rechazó', pista }))).toBe(pide)
})

test('a charge behind a refused order says so, not what the network said', () => {
  const rechazada = op(pedido('p'), { op_id: 'pedido' })
  const error = 'Failed to fetch'
  expect(notaPendiente(op(cobro(['p']), { depende_de: ['pedido'], error }), [rechazada])).toMatch(/^Detenida/)
  expect(notaPendiente(op(cobro(['q']), { error }), [rechazada])).toBe('Último intento: Failed to fetch')
})

test('whoever discards an order reads what goes with it', () => {
  const { payload } = cobro(['p'])
  const cadena = [
    op(pedido('p')),
    op(ronda('p')),
    op({ tipo: 'cobrar', payload: { ...payload, etiqueta: 'Mesa 4', monto: 250 } }),
  ]
  expect(preguntaDescartar(cadena).texto).toContain(', junto con 2 operación(es) que dependen de ella')
  expect(preguntaDescartar(cadena).lista).toHaveLength(3)
  expect(preguntaDescartar(cadena).lista?.[2]).toBe('Cobro Mesa 4 · $250.00')
  expect(preguntaDescartar(cadena.slice(0, 1)).texto).not.toContain('junto con')
})

test('a round whose order was closed is not to be ordered again', () => {
  const error = 'El pedido ya está pagado: abre uno nuevo'
  expect(motivoDeRechazo(op(ronda('p'), { error, pista: 'pedido_cerrado' }))).toContain(
    'No lo pidas otra vez',
  )
  expect(motivoDeRechazo(op(cobro(['p']), { error: 'Falta algo' }))).toBe('Falta algo')
})
