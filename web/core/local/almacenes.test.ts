/*
 * Holds both stores to the same behaviour, then tries what only the indexed one can meet: a second
 * tab, a lost connection, a blocked or silent opening, a version change. Each test starts with an
 * empty fake database behind the global `indexedDB`, which the store looks up when it first
 * connects and not when it is built. The failure tests replace a single call and then use the same
 * store again, to show that it recovers.
 */
import { IDBFactory, IDBObjectStore } from 'fake-indexeddb'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { AlmacenEnMemoria } from '@/core/local/AlmacenEnMemoria.ts'
import { AlmacenIndexado } from '@/core/local/AlmacenIndexado.ts'

beforeEach(() => vi.stubGlobal('indexedDB', new IDBFactory()))
afterEach(() => void vi.unstubAllGlobals())

// Functions rather than finished stores, so that each test builds its own.
describe.each([
  ['indexed', () => new AlmacenIndexado()],
  ['in memory', () => new AlmacenEnMemoria()],
])('%s store', (_nombre, abrir) => {
  test('values come back as copies, under the keys that were asked for', async () => {
    const almacen = abrir()
    const mesas = [{ id: 'm1' }]
    await almacen.set('mesas:s1', mesas)
    await almacen.set('sesion:u1:s1', null)
    // Changed after storing: the stored list must still have one entry.
    mesas.push({ id: 'm2' })

    expect(await almacen.get('mesas:s1')).toEqual([{ id: 'm1' }])
    // A stored null is a value; only a missing key gives undefined.
    expect(await almacen.get('sesion:u1:s1')).toBeNull()
    expect(await almacen.llaves('mesas:')).toEqual(['mesas:s1'])
    await almacen.del('mesas:s1')
    await almacen.del('mesas:s2')
    expect(await almacen.get('mesas:s1')).toBeUndefined()
    expect(await almacen.llaves()).toEqual(['sesion:u1:s1'])
  })

  test('a value changes by what is stored, and goes when nothing is made of it', async () => {
    const almacen = abrir()
    const sumar = (cuantas = 0) => cuantas + 1
    expect(await almacen.cambiar('ventas', sumar)).toBe(1)
    expect(await almacen.cambiar('ventas', sumar)).toBe(2)
    await almacen.cambiar('ventas', () => undefined)
    expect(await almacen.llaves()).toEqual([])
  })
})

test('two tabs that change a value at the same time lose neither change', async () => {
  const pestanas = [new AlmacenIndexado(), new AlmacenIndexado()]
  const anotar =
    (venta: number) =>
    (ventas: number[] = []) => [...ventas, venta]
  // Odd sales go through one tab and even ones through the other. Each read and write share one
  // transaction, so the next waits its turn; the order is not promised, hence the sort.
  await Promise.all([1, 2, 3, 4].map((venta) => pestanas[venta % 2]?.cambiar('ventas', anotar(venta))))
  expect((await pestanas[0]?.get<number[]>('ventas'))?.sort()).toEqual([1, 2, 3, 4])
})

test('what was under way when the browser dropped the connection fails, and keeps nobody waiting', async () => {
  const almacen = new AlmacenIndexado()
  await almacen.set('a', 1)
  // The browser then lets the request fail and never ends its transaction.
  vi.spyOn(IDBObjectStore.prototype, 'put').mockImplementationOnce(function (this: IDBObjectStore, ...datos) {
    // This listener is added before the store sets its `onabort` and so hides the abort from it.
    // Only `onerror` is left to settle the promise.
    this.transaction.addEventListener('abort', (evento) => evento.stopImmediatePropagation())
    // `add` fails because the key already exists.
    return this.add(...datos)
  })
  await expect(almacen.set('a', 2)).rejects.toThrow()
  expect(await almacen.get('a')).toBe(1)
})

test('an opening that failed is tried again by the next operation', async () => {
  const almacen = new AlmacenIndexado()
  const abrir = vi.spyOn(indexedDB, 'open').mockImplementationOnce((...datos) => {
    const apertura = new IDBFactory().open(...datos)
    // Called a moment later, since the store sets its handlers only after `open` has returned.
    queueMicrotask(() => apertura.onblocked?.(new Event('blocked') as IDBVersionChangeEvent))
    return apertura
  })
  await expect(almacen.get('a')).rejects.toThrow('IndexedDB bloqueada por otra pestaña')
  await almacen.set('a', 1)
  expect(await almacen.get('a')).toBe(1)
  // One for the failure and one for `set`, whose connection the last `get` shares.
  expect(abrir).toHaveBeenCalledTimes(2)
})

test('a browser that never opens its store keeps no sale waiting, and is used once it answers', async () => {
  vi.useFakeTimers()
  const almacen = new AlmacenIndexado()
  const apertura = new EventTarget() as IDBOpenDBRequest
  vi.spyOn(indexedDB, 'open').mockReturnValueOnce(apertura)
  // The expectation is attached before the clock moves, or the rejection would come with nobody
  // handling it.
  const leido = expect(almacen.get('a')).rejects.toThrow('no contesta')
  await vi.advanceTimersByTimeAsync(4_000)
  await leido
  vi.useRealTimers()
  // The failed opening is kept, so this fails at once instead of waiting another four seconds.
  await expect(almacen.get('a')).rejects.toThrow('no contesta')
  Object.assign(apertura, { result: { close: vi.fn() } })
  // The late answer is closed and forgotten, which lets `set` open anew, this time for real.
  apertura.onsuccess?.(new Event('success'))
  await almacen.set('a', 1)
  expect(await almacen.get('a')).toBe(1)
})

test('a tab that needs another version gets it, and the store opens anew', async () => {
  const almacen = new AlmacenIndexado()
  await almacen.set('a', 1)
  await new Promise((listo, fallo) => {
    const borrado = indexedDB.deleteDatabase('tavrix-offline')
    borrado.onsuccess = listo
    // The store closes its connection on `versionchange`; if it did not, the deletion would be
    // blocked and the test would fail here.
    borrado.onblocked = fallo
  })
  expect(await almacen.get('a')).toBeUndefined()
})

test('a value that cannot be stored fails, and is not taken for stored', async () => {
  // A function cannot be cloned, so `put` throws inside the promise and rejects it.
  await expect(new AlmacenIndexado().set('a', () => {})).rejects.toThrow()
})
