/*
 * Checks what the kitchen functions of the database answer when several devices ask at once,
 * repeat themselves or fall silent. The first four tests claim parts of a round through reclamar,
 * where true means print it, null means it is not yours now and false means it is on paper
 * already; pasan ages those claims and confirmar_comanda settles them. The last test writes down
 * food that nobody pays for and reads it back under two roles. One taqueria serves all the tests,
 * so rows that one leaves behind are there for the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

const { centro, taco, agua, tortilla } = casa
let taqueria: Taqueria
beforeAll(async () => {
  taqueria = await abrirTaqueria()
})
afterAll(() => taqueria.cerrar())

/**
 * The defaults make the plainest claim: the whole round, not yet printed, from a device that names
 * no page. For avisada, null is not the same as false: false says that the page has not been
 * warned, null says nothing.
 */
const reclamar = (
  ronda: string,
  equipo: string,
  area: string | null = null,
  impresa = false,
  pagina: string | null = null,
  avisada: boolean | null = null,
  renglones: string[] | null = null,
) =>
  taqueria.llamar<boolean | null>('cajero', 'reclamar_comanda', {
    p_batch: ronda,
    p_area: area,
    p_branch: centro,
    p_device: equipo,
    p_ya_impresa: impresa,
    p_pagina: pagina,
    p_avisada: avisada,
    p_renglones: renglones,
  })

/**
 * Moves the claims into the past rather than waiting. There is no where clause, so the claims of
 * every round grow older, also those left by earlier tests.
 */
const pasan = (segundos: number) =>
  taqueria.servidor.base.consultar(
    'update privado.comandas_reclamadas set reclamada_en = reclamada_en - make_interval(secs => $1)',
    [segundos],
  )

test('each part of a round is printed by one device; others get it when that one never tells how it went', async () => {
  const equipos = Array.from({ length: 8 }, (_, i) => `caja ${i}`)
  const cedidas = await Promise.all(equipos.map((equipo) => reclamar('ronda', equipo)))
  expect(cedidas.filter(Boolean)).toHaveLength(1)
  expect(await reclamar('ronda', 'caja 0', casa.platos)).toBe(true)

  const dueno = equipos[cedidas.indexOf(true)] ?? ''
  expect([await reclamar('ronda', dueno), await reclamar('ronda', 'otra')]).toEqual([null, null])
  await pasan(46)
  // After 46 seconds one more claim gets through, and again just one of the three made at once.
  // Sorted as text, null comes before true whoever wins.
  const pestanas = await Promise.all([dueno, dueno, 'otra'].map((equipo) => reclamar('ronda', equipo)))
  expect(pestanas.toSorted()).toEqual([null, null, true])
  await pasan(91)
  const pagina = crypto.randomUUID()
  const enOtra = (avisada: boolean | null) => reclamar('ronda', 'otra', null, false, pagina, avisada)
  // It hears that the part may be on paper already before it gets it, however many answers are lost on the way.
  expect([
    await enOtra(false),
    await enOtra(false),
    await reclamar('ronda', dueno),
    await enOtra(true),
  ]).toEqual([null, null, null, true])
  const trasElApagon = (avisada: boolean) =>
    reclamar('a medias', 'otra', null, false, crypto.randomUUID(), avisada)
  // Nobody has claimed this round yet, so the first request gets it without a warning. Each call
  // brings a new page, so after 46 seconds even the same device is turned away until it says that
  // it was warned.
  expect(await trasElApagon(false)).toBe(true)
  await pasan(46)
  expect([await trasElApagon(false), await trasElApagon(true)]).toEqual([null, true])
  // An older till does not tell what it knows.
  expect(await enOtra(null)).toBe(true)

  const confirmar = (p_device: string, p_ok: boolean) =>
    taqueria.llamar('cajero', 'confirmar_comanda', {
      p_batch: 'ronda',
      p_area: null,
      p_device,
      p_ok,
      p_error: p_ok ? null : 'Sin papel',
    })
  // That it failed there says nothing of the other's paper; that it came out there does.
  await confirmar(dueno, false)
  // The part is held by 'otra' by now, so a failure told by the first device does not free it.
  expect(await reclamar('ronda', 'caja 0 bis')).toBeNull()
  await confirmar(dueno, true)
  await pasan(91)
  expect([await reclamar('ronda', dueno), await reclamar('ronda', 'otra')]).toEqual([false, false])
})

test('a page that never heard the answer gets it when it asks again, another one of the same device does not', async () => {
  const [una, otra] = [crypto.randomUUID(), crypto.randomUUID()]
  const pedir = (pagina: string) => reclamar('perdida', 'caja 0', null, false, pagina)
  // Only the page tells a repeated request from a new one here: device, round and area are the
  // same in all three.
  expect([await pedir(una), await pedir(una), await pedir(otra)]).toEqual([true, true, null])
})

test('what a device has printed without network is printed by nobody else, and whoever changes it is told', async () => {
  const ronda = crypto.randomUUID()
  const { order_id } = await taqueria.llamar<{ order_id: string }>('mesero', 'crear_pedido_local', {
    ...{ p_branch_id: centro, p_tipo: 'para_llevar', p_batch_id: ronda, p_clave: crypto.randomUUID() },
    p_items: [{ product_id: agua, quantity: 1 }],
  })
  const enPapel = () => taqueria.llamar('mesero', 'comanda_en_papel', { p_pedidos: [order_id] })
  expect(await enPapel()).toBe(false)
  await reclamar(ronda, 'tableta', null, true)
  // The round was reported as printed with area null, which covers its areas too: a request for
  // casa.platos is told false as well, and so is the tablet itself.
  for (const area of [null, casa.platos]) {
    for (const equipo of ['tableta', 'caja 0']) expect(await reclamar(ronda, equipo, area)).toBe(false)
  }
  expect(await enPapel()).toBe(true)
})

test('what is on paper does not come out again once areas are switched on or off, and all else does', async () => {
  const [barra, cerveza, taco] = [crypto.randomUUID(), crypto.randomUUID(), crypto.randomUUID()]
  const pedirParte = (ronda: string, equipo: string, area: string | null, renglones: string[]) =>
    reclamar(ronda, equipo, area, false, null, null, renglones)
  const imprimir = async (p_batch: string, p_area: string | null, renglones: string[], p_ok = true) => {
    await pedirParte(p_batch, 'caja', p_area, renglones)
    const resultado = { p_batch, p_area, p_device: 'caja', p_ok, p_error: null }
    await taqueria.llamar('cajero', 'confirmar_comanda', resultado)
  }
  await imprimir('apagada', barra, [cerveza])
  expect(await pedirParte('apagada', 'otra', null, [cerveza])).toBe(false)
  expect(await pedirParte('apagada', 'otra', null, [cerveza, taco])).toBe(true)

  await imprimir('encendida', null, [cerveza])
  expect(await pedirParte('encendida', 'otra', barra, [cerveza])).toBe(false)
  expect(await pedirParte('encendida', 'otra', casa.platos, [taco])).toBe(true)

  // A dish of two areas, of which one had no paper.
  await imprimir('a medias', barra, [taco])
  await imprimir('a medias', casa.platos, [taco], false)
  // The first test has claimed the whole of 'a medias' for this device too, but that claim was not
  // confirmed and has aged 91 seconds since.
  expect(await pedirParte('a medias', 'otra', null, [taco])).toBe(true)
})

test('food that nobody pays for is written down by the date of the branch and leaves the stock', async () => {
  // There the date is never that of the server, and does not change in the next hour.
  const zona = new Date().getUTCHours() < 10 ? 'Pacific/Pago_Pago' : 'Pacific/Kiritimati'
  // At 09:59 UTC it is 22:59 of the day before in Pago Pago; at 10:00 UTC it is 00:00 of the next
  // day in Kiritimati.
  await taqueria.servidor.base.consultar('update branches set timezone = $1 where id = $2', [zona, centro])
  await taqueria.servidor.base.ejecutar(`update ingredients set cost_per_unit = 2 where id = '${tortilla}'`)
  const registrar = (datos: object) =>
    taqueria.llamar('mesero', 'registrar_consumo_interno', {
      p_branch: centro,
      p_kind: 'merma',
      p_items: [
        { product_id: taco, quantity: 3 },
        { product_id: agua, quantity: 1 },
      ],
      p_person: ' Ana ',
      p_reason: 'Se cayó',
      ...datos,
    })
  // Twice, as somebody does who got no answer.
  const p_clave = crypto.randomUUID()
  const respuestas = await Promise.all([registrar({ p_clave }), registrar({ p_clave })])
  // Both calls carry one key and get the same answer, while the rows and the stock below change
  // once. A taco takes 2.5 tortillas at 2 each, so it costs 5, and three of them take 7.5 from the
  // stock.
  expect(respuestas).toEqual([1, 2].map(() => ({ registros: 2, valor: 340 })))
  const { base, cliente, token } = taqueria.servidor
  const leer = async (quien: 'encargado' | 'mesero') =>
    (
      await cliente(await token(taqueria.cuentas[quien]))
        .from('internal_consumption')
        .select('fecha, product_id, unit_cost, person_name')
        .order('quantity', { ascending: false })
    ).data
  const anotado = (product_id: string, unit_cost: number | null) => ({
    fecha: fechaEn(zona),
    product_id,
    unit_cost,
    person_name: 'Ana',
  })
  expect(await leer('encargado')).toEqual([anotado(taco, 5), anotado(agua, null)])
  // Else anybody could have the whole menu's costs by writing each dish down once.
  expect(await leer('mesero')).toEqual([anotado(taco, null), anotado(agua, null)])
  // Any name may be written down, so the one who wrote it stands beside it.
  expect(
    await base.consultar('select distinct registrado_por as quien from privado.internal_consumption'),
  ).toEqual([{ quien: taqueria.cuentas.mesero }])
  expect(
    await base.consultar(
      'select movement_type, quantity::float from stock_movements where ingredient_id = $1',
      [tortilla],
    ),
  ).toEqual([{ movement_type: 'salida', quantity: -7.5 }])

  await expect(registrar({ p_reason: ' ' })).rejects.toThrow('Escribe el motivo')
  await expect(registrar({ p_items: [{ product_id: casa.platos, quantity: 1 }] })).rejects.toThrow('menú')
})

/**
 * The en-CA format gives year, month and day as in 2026-03-01, the shape of the dates read above.
 * This const may stand below the tests because they run only after the whole module has been
 * evaluated.
 */
const fechaEn = (timeZone: string) => new Intl.DateTimeFormat('en-CA', { timeZone }).format()
