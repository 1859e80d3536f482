/*
 * Checks which failures are worth sending again, given the error and its HTTP status.
 */
import { expect, test } from 'vitest'
import { esErrorTransitorio } from '@/core/conexion/esErrorTransitorio.ts'

// The order of the rules shows here: a passing text or code wins even with status 400, while P0001
// stays a refusal even with 500. Without code and status, the error counts as passing.
test.each([
  [null, undefined, false],
  [{ code: '23505', message: 'duplicate key' }, 409, false],
  [{ code: 'P0001', message: 'Tu rol no permite esto' }, 500, false],
  [{ code: 'XX000', message: 'internal' }, 500, true],
  [{ code: '', message: 'Bad request' }, 400, false],
  [{ message: 'algo' }, undefined, true],
  [{ code: 'PGRST202', message: '' }, 404, true],
  [{ code: '', message: 'TypeError: Failed to fetch' }, 400, true],
  [{ code: '57014', message: '' }, 400, true],
  [{ code: 'PGRST303', message: 'JWT expired' }, 401, true],
  [{ code: '', message: 'sin respuesta' }, 0, true],
])('%j with status %s may work later: %s', (error, estado, pasajero) => {
  expect(esErrorTransitorio(error, estado)).toBe(pasajero)
})
