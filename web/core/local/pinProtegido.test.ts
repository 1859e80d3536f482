/*
 * Checks that a PIN can be revealed again without being stored readably, with encryption and
 * without it. Each page is a fresh import with its own memory, while the stubbed globals play the
 * browser that the pages share.
 */
import { IDBFactory } from 'fake-indexeddb'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

beforeEach(() => vi.resetModules())
afterEach(() => void vi.unstubAllGlobals())

/** The module as another page of the same browser loads it. */
async function abrirPagina() {
  vi.resetModules()
  return import('@/core/local/pinProtegido.ts')
}

test('what is stored does not tell the PIN, and a later page still can', async () => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  const [uno, otro] = [await abrirPagina(), await abrirPagina()]
  // Both pages may make a key at once; cambiar keeps the first, so either PIN can be decrypted
  // later. A new IV each time makes the two results differ.
  const [pin, igual] = await Promise.all([uno.protegerPin('482913'), otro.protegerPin('482913')])
  expect(JSON.stringify(pin)).not.toContain('482913')
  expect(atob('cifrado' in pin ? pin.cifrado : '')).not.toContain('482913')
  expect(pin).not.toEqual(igual)

  const despues = await abrirPagina()
  expect(await Promise.all([pin, igual].map(despues.revelarPin))).toEqual(['482913', '482913'])

  // An empty database means a new key, with which the old PIN cannot be decrypted.
  vi.stubGlobal('indexedDB', new IDBFactory())
  expect(await (await abrirPagina()).revelarPin(pin)).toBeNull()
})

test('over plain http it is not stored at all: the open tabs know it, and a later page asks again', async () => {
  // Without subtle, sabeCifrar is false and the PIN goes to memory.
  vi.stubGlobal('crypto', { getRandomValues: crypto.getRandomValues.bind(crypto) })
  const [uno, otro] = [await abrirPagina(), await abrirPagina()]
  const pin = await uno.protegerPin('482913')
  expect(JSON.stringify(pin)).not.toContain('482913')
  await vi.waitFor(async () => expect(await otro.revelarPin(pin)).toBe('482913'))
  // A page opened later asks the others for their PINs over the channel, whose messages take a
  // moment to arrive.
  const tercera = await abrirPagina()
  await vi.waitFor(async () => expect(await tercera.revelarPin(pin)).toBe('482913'))
  expect(await tercera.revelarPin({ enMemoria: 'de ayer' })).toBeNull()
})

test('on a device without room for its key the open tab knows it', async () => {
  vi.stubGlobal('indexedDB', new IDBFactory())
  const { protegerPin, revelarPin } = await abrirPagina()
  const { almacenLocal } = await import('@/core/local/almacenLocal.ts')
  vi.spyOn(almacenLocal(), 'cambiar').mockRejectedValue(new Error('QuotaExceededError'))
  expect(await revelarPin(await protegerPin('482913'))).toBe('482913')
})
