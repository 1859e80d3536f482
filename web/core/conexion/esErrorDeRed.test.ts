/*
 * Checks which failures count as an unreachable backend and which as a refusal. A table runs with
 * the browser on line, and a last test repeats the doubtful case off line, where the outcome
 * turns.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { esErrorDeRed } from '@/core/conexion/esErrorDeRed.ts'

/**
 * The empty code does not count as one from the database, so the text decides, unless a 401 or 403
 * comes first.
 */
const sinRed = { message: 'TypeError: Failed to fetch', code: '' }

afterEach(() => void vi.unstubAllGlobals())

test.each([
  ['no error', null, undefined, false],
  ['a failed fetch', sinRed, 0, true],
  ['a request cut off', new DOMException('signal timed out', 'TimeoutError'), undefined, true],
  ['a gateway without backend', { message: 'Service Unavailable' }, 503, true],
  ['the same status from the database', { message: 'demasiadas conexiones', code: '53300' }, 503, false],
  [
    'a refresh that got no answer',
    { name: 'AuthRetryableFetchError', message: '', status: 0 },
    undefined,
    true,
  ],
  ['a wrong password', { name: 'AuthApiError', message: 'Invalid login', status: 400 }, undefined, false],
  ['an expired session', sinRed, 401, false],
  ['a broken function', { message: 'Internal Server Error' }, 500, false],
  ['something unknown', new Error('ups'), undefined, false],
])('%s', (_caso, error, estado, esDeRed) => {
  // Without this, the unknown error could pass for a network failure merely because `onLine` is
  // false.
  vi.stubGlobal('navigator', { onLine: true })
  expect(esErrorDeRed(error, estado)).toBe(esDeRed)
})

test('off line, what cannot be told apart is the network, but a refusal stays one', () => {
  vi.stubGlobal('navigator', { onLine: false })
  expect(esErrorDeRed(new Error('ups'))).toBe(true)
  // A 404 is settled as a refusal before `onLine` is looked at.
  expect(esErrorDeRed({ message: 'Not Found', status: 404 })).toBe(false)
})
