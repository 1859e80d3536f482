/*
 * Fills a `Cupos` of 20 places with callers who ask far more often than they can be served, and
 * checks who gets in. Requests are started without waiting for them, since those beyond a share
 * stay pending. Each entry is noted in `dentro` and its release kept in `salidas`, so a test can
 * free a place by name and see who follows.
 */
import { setImmediate as unMomento } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { Cupos, type Solicitante } from './cupos.ts'

type Grupo = 'visitas' | 'personal'

/** Callers who keep the places that they get, and a list of who has got one. */
function abrir() {
  const cupos = new Cupos<Grupo>(20, { visitas: 8, personal: 16 })
  const dentro: string[] = []
  const salidas = new Map<string, () => void>()
  // One turn of the event loop lets the promises that are already settled note their callers
  // before anybody counts. The empty rejection handler is for those who leave the queue: their
  // requests reject.
  const pedir = (veces: number, nombre: string, de: Solicitante<Grupo>) => {
    for (let vez = 0; vez < veces; vez++) {
      cupos.tomar(de).then(
        (salir) => {
          dentro.push(nombre)
          salidas.set(nombre, salir)
        },
        () => {},
      )
    }
    return unMomento()
  }
  const cuantos = (nombre: string) => dentro.filter((uno) => uno === nombre).length
  return { pedir, cuantos, dentro, salir: (nombre: string) => salidas.get(nombre)?.() }
}

test('nobody takes more places than he leaves to the others', async () => {
  const { pedir, cuantos } = abrir()
  const casos: [string, Solicitante<Grupo>, number][] = [
    ['a waiter', { grupo: 'personal', casa: 'demo', quien: 'mesero' }, 4],
    ['another of the same house', { grupo: 'personal', casa: 'demo', quien: 'cajera' }, 2],
    ['another house', { grupo: 'personal', casa: 'otra', quien: 'admin' }, 4],
    ['a stranger', { grupo: 'visitas', quien: 'una' }, 4],
    ['the next stranger', { grupo: 'visitas', quien: 'otra' }, 2],
    ['a third house', { grupo: 'personal', casa: 'tercera', quien: 'admin' }, 3],
  ]
  for (const [nombre, de] of casos) await pedir(40, nombre, de)
  // The places add up to 19: 13 of the 16 for `personal` and 6 of the 8 for `visitas`. So nobody
  // here is stopped by a full group or by the total of 20.
  expect(casos.map(([nombre]) => [nombre, cuantos(nombre)])).toEqual(
    casos.map(([nombre, , lugares]) => [nombre, lugares]),
  )
})

test('a place that is free again goes to whoever has none, each in his turn', async () => {
  const { pedir, dentro, salir } = abrir()
  await pedir(40, 'todas', { grupo: 'visitas' })
  // `splice` also empties the list, so that the last check sees only those who came in later.
  expect(dentro.splice(0)).toHaveLength(8)
  const ida = new AbortController()
  await pedir(3, 'ida', { grupo: 'visitas', quien: 'ida', senal: ida.signal })
  await pedir(3, 'ana', { grupo: 'visitas', quien: 'ana' })
  await pedir(3, 'luis', { grupo: 'visitas', quien: 'luis' })
  ida.abort()
  for (let vez = 0; vez < 3; vez++) {
    salir('todas')
    await unMomento()
  }
  expect(dentro).toEqual(['todas', 'ana', 'luis'])
})
