/*
 * Checks how Cupos and Espacio divide a limited amount among callers who ask for more than they
 * can get. The helper abrir builds a Cupos with a clock moved by hand and work that ends only on
 * request, so its tests decide when a place comes free and how long it was used. What they expect
 * depends on the order of the requests, so each batch is awaited before the next.
 */
import { setImmediate as unMomento } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { Cupos, type Solicitante } from './cupos.ts'
import { Espacio } from './espacio.ts'

type Grupo = 'visitas' | 'personal'

/** Callers who keep the places that they get, and a list of who has got one. */
function abrir() {
  let ahora = 0
  const cupos = new Cupos<Grupo>(20, { visitas: 8, personal: 16 }, () => ahora)
  const dentro: string[] = []
  const salidas = new Map<string, (() => void)[]>()
  const pedir = (veces: number, nombre: string, de: Solicitante<Grupo>) => {
    for (let vez = 0; vez < veces; vez++) {
      // Runs only once a place is granted, and keeps it until the stored salir is called.
      const trabajar = () =>
        new Promise<void>((salir) => {
          dentro.push(nombre)
          salidas.set(nombre, [...(salidas.get(nombre) ?? []), salir])
        })
      // A caller who is aborted while waiting is rejected with SinLugar, which would otherwise go
      // unhandled.
      cupos.conLugar(de, trabajar).catch(() => {})
    }
    // Granting a place passes through several promises; setImmediate fires after they have
    // settled.
    return unMomento()
  }
  /** Has one of them give his place back, after so long. */
  const salir = (nombre: string, ms = 1) => {
    ahora += ms
    salidas.get(nombre)?.shift()?.()
    return unMomento()
  }
  const cuantos = (nombre: string) => dentro.filter((uno) => uno === nombre).length
  return { pedir, cuantos, dentro, salir }
}

test('nobody takes more places than he leaves to the others', async () => {
  const { pedir, cuantos } = abrir()
  // In a house of 8 places the waiter stops at 4, as 4 < 8 - 4 fails, and the cashier at 2, as 2 <
  // 8 - 6 fails. The third house finds 10 of the staff's 16 taken and stops at 3, as 3 < 16 - 13
  // fails.
  const casos: [string, Solicitante<Grupo>, number][] = [
    ['a waiter', { grupo: 'personal', casa: 'demo', quien: 'mesero' }, 4],
    ['another of the same house', { grupo: 'personal', casa: 'demo', quien: 'cajera' }, 2],
    ['another house', { grupo: 'personal', casa: 'otra', quien: 'admin' }, 4],
    ['a stranger', { grupo: 'visitas', quien: 'una' }, 4],
    ['the next stranger', { grupo: 'visitas', quien: 'otra' }, 2],
    ['a third house', { grupo: 'personal', casa: 'tercera', quien: 'gerente' }, 3],
  ]
  for (const [nombre, de] of casos) await pedir(40, nombre, de)
  expect(casos.map(([nombre]) => [nombre, cuantos(nombre)])).toEqual(
    casos.map(([nombre, , lugares]) => [nombre, lugares]),
  )
})

test('a visitor who asks for many restaurants has one share', async () => {
  const { pedir, cuantos } = abrir()
  // Each restaurant is a branch of its own, so only the count by name across the group stops una:
  // 4 < 8 - 4 fails.
  for (let casa = 0; casa < 20; casa++)
    await pedir(1, 'una', { grupo: 'visitas', casa: `${casa}`, quien: 'una' })
  await pedir(1, 'otra', { grupo: 'visitas', casa: 'demo', quien: 'otra' })
  expect([cuantos('una'), cuantos('otra')]).toEqual([4, 1])
})

test('of those who come back at once the first is served to his end, and who has used much comes last', async () => {
  const { pedir, dentro, salir } = abrir()
  await pedir(8, 'todas', { grupo: 'visitas' })
  const ida = new AbortController()
  await pedir(3, 'ida', { grupo: 'visitas', quien: 'ida', senal: ida.signal })
  for (const quien of ['ana', 'luis', 'eva']) await pedir(2, quien, { grupo: 'visitas', quien })
  ida.abort()
  dentro.length = 0
  await salir('todas')
  // One place is free and Ana already has one, so 1 < 8 - 7 refuses her and Luis is next.
  await salir('todas')
  expect(dentro.splice(0)).toEqual(['ana', 'luis'])
  await salir('ana')
  expect(dentro.splice(0)).toEqual(['ana'])
  // What Luis has asked for took long: his next question waits for Eva.
  await salir('luis', 5_000)
  await salir('eva')
  await salir('eva')
  expect(dentro).toEqual(['eva', 'eva', 'luis'])
})

test('those who never stop asking keep nobody from beginning', async () => {
  const { pedir, cuantos, salir } = abrir()
  await pedir(8, 'todas', { grupo: 'visitas' })
  for (const [quien, veces] of [['ana', 20] as const, ['eva', 1] as const]) {
    await pedir(veces, quien, { grupo: 'visitas', quien })
  }
  await salir('todas')
  // Ana has begun and goes first until 15 places have been given. As 15 % 8 is 7, the seventh
  // round serves the queue, where Eva waits.
  for (let vez = 0; vez < 8; vez++) await salir('ana')
  expect(cuantos('eva')).toBe(1)
})

test('work that fails gives its place back', async () => {
  const cupos = new Cupos(1, { todos: 1 })
  const de = { grupo: 'todos' } as const
  await expect(cupos.conLugar(de, () => Promise.reject(new Error('rota')))).rejects.toThrow('rota')
  // Would have to wait for the only place if the failed work still held it.
  expect(await cupos.conLugar(de, async () => 'bien')).toBe('bien')
})

test('of shared room nobody takes more than he leaves, however small his pieces are', () => {
  const espacio = new Espacio(16)
  const tomar = (quien: string) => {
    const partes: (() => void)[] = []
    for (let parte = espacio.tomar(quien, 1); parte; parte = espacio.tomar(quien, 1)) partes.push(parte)
    return partes
  }
  const [una, otra, tercera] = ['una', 'otra', 'tercera'].map(tomar)
  // Of 16, una stops at 8, since a ninth would need 9 <= 8 - 1; otra then gets 4 of the 8 left,
  // and tercera 2 of 4.
  expect([una, otra, tercera].map((partes) => partes?.length)).toEqual([8, 4, 2])
  for (const devolver of una ?? []) devolver()
  // Two were left and eight came back: half of 10 is 5.
  expect(tomar('cuarta')).toHaveLength(5)
})
