import { randomUUID } from 'node:crypto'
import type { SupabaseClient } from '@supabase/supabase-js'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

const { centro, mesa, taco } = casa
let taqueria: Taqueria
let cajero: SupabaseClient
const rechazo = expect.objectContaining({ code: 'P0001' })

const clienteDe = async (quien: Persona) =>
  taqueria.servidor.cliente(await taqueria.servidor.token(taqueria.cuentas[quien]))

beforeAll(async () => {
  taqueria = await abrirTaqueria()
  cajero = await clienteDe('cajero')
})
afterAll(() => taqueria.cerrar())
beforeEach(() => taqueria.servidor.base.ejecutar('truncate cash_register_sessions, orders cascade'))

const llamar = <T>(quien: Persona, funcion: string, argumentos: object) =>
  taqueria.llamar<T>(quien, funcion, argumentos)
const hace = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString()

const abrir = (id: string = randomUUID(), abierta = hace(0), quien: Persona = 'cajero') =>
  llamar<string>(quien, 'abrir_caja', {
    p_session_id: id,
    p_branch: centro,
    p_fondo: 500,
    p_opened_at: abierta,
  })

const sesion = async (id: string) =>
  (await cajero.from('cash_register_sessions').select().eq('id', id).single()).data

/** Takes cash out as the till does while it has network. */
const retirar = (caja: string, retiro: string = randomUUID()) =>
  cajero.from('cash_withdrawals').insert({
    id: retiro,
    session_id: caja,
    amount: 10,
    reason: 'Hielo',
    user_id: taqueria.cuentas.cajero,
    branch_id: centro,
  })

/** Takes cash out as the till's queue does afterwards. */
const subirRetiro = (caja: string, retiro: string = randomUUID(), creado = hace(0)) =>
  llamar('cajero', 'registrar_retiro', {
    p_withdrawal_id: retiro,
    p_session_id: caja,
    p_monto: 10,
    p_motivo: 'Hielo',
    p_creado_en: creado,
  })

/** Closes the session with what was counted; the till had added up nothing but the float. */
const contar = (caja: string, contado: number | null) =>
  cajero
    .from('cash_register_sessions')
    .update({
      status: 'closed',
      closed_at: hace(0),
      actual_cash: contado,
      expected_cash: 500,
      discrepancy: Number(contado) - 500,
    })
    .eq('id', caja)
    .eq('status', 'open')
    .select()

const pedir = async () =>
  (
    await llamar<{ order_id: string }>('cajero', 'crear_pedido_local', {
      p_branch_id: centro,
      p_tipo: 'para_llevar',
      p_items: [{ product_id: taco, quantity: 1 }],
      p_clave: randomUUID(),
    })
  ).order_id

const cobrar = (caja: string, pedido: string, pagado: string | null = null, metodo = 'efectivo') =>
  llamar('cajero', 'cobrar_cuenta', {
    p_order_ids: [pedido],
    p_pagos: [{ metodo, monto: 100 }],
    p_session_id: caja,
    p_clave: randomUUID(),
    p_paid_at: pagado,
  })

const lograr = (intento: Promise<unknown>) =>
  intento.then(
    () => true,
    (causa) => {
      expect(causa).toMatchObject({ code: 'P0001', message: expect.stringContaining('ya se cerró') })
      return false
    },
  )

test('a cashier who opens on several devices at once has one session, and each device hears which', async () => {
  const ids = Array.from({ length: 8 }, () => randomUUID())
  const aperturas = await Promise.allSettled(ids.map((id) => abrir(id)))
  const [caja = '', ...otras] = aperturas.flatMap((una) => (una.status === 'fulfilled' ? [una.value] : []))
  expect(otras).toEqual([])
  for (const apertura of aperturas) {
    if (apertura.status === 'rejected') {
      expect(apertura.reason).toMatchObject({ code: 'P0001', hint: 'caja_abierta', details: caja })
    }
  }

  // The device whose answer was lost asks again, even after another one has closed the session.
  await contar(caja, 500)
  expect(await abrir(caja)).toBe(caja)
  await expect(abrir(caja, hace(0), 'otroCajero')).rejects.toEqual(rechazo)
  await expect(abrir(randomUUID(), hace(0), 'mesero')).rejects.toEqual(rechazo)
})

test('no drawer was open before its cashier counted the last one, whatever a device says', async () => {
  await contar(await abrir(undefined, hace(60)), 500)
  const { base } = taqueria.servidor
  const minutos = async (quien?: Persona) => {
    const [caja] = await base.consultar<{ lleva: number }>(
      'select extract(epoch from now() - opened_at)::float / 60 as lleva from cash_register_sessions where id = $1',
      [await abrir(undefined, hace(20 * 24 * 60), quien)],
    )
    return caja?.lleva
  }
  expect(await minutos()).toBeLessThan(1)
  // Nor by somebody who has never counted one there.
  await base.ejecutar(
    "update cash_register_sessions set closed_at = now() - interval '2 days' where status = 'closed'",
  )
  expect(await minutos('otroCajero')).toBeLessThan(3 * 24 * 60)
})

test('a withdrawal is stored once, whoever sends it first and however often', async () => {
  const caja = await abrir()
  const retiro = randomUUID()
  await Promise.all([retirar(caja, retiro), ...Array.from({ length: 6 }, () => subirRetiro(caja, retiro))])
  await contar(caja, 490)
  await subirRetiro(caja, retiro)
  expect((await cajero.from('cash_withdrawals').select()).data).toHaveLength(1)
})

test('what meets a closing is either counted in it or refused', async () => {
  const suertes = new Set<string>()
  for (let vuelta = 0; vuelta < 25; vuelta++) {
    const caja = await abrir()
    const pedido = await pedir()
    const [cierre, retirado, cobrado, subido] = await Promise.all([
      contar(caja, 500),
      retirar(caja).then(({ error }) => !error),
      lograr(cobrar(caja, pedido)),
      lograr(subirRetiro(caja, randomUUID(), hace(-1))),
    ])
    const esperado = 500 + (cobrado ? 100 : 0) - (retirado ? 10 : 0) - (subido ? 10 : 0)
    expect(cierre.data).toEqual([
      expect.objectContaining({ expected_cash: esperado, discrepancy: 500 - esperado }),
    ])
    expect([await sesion(caja)]).toEqual(cierre.data)
    suertes.add(`${retirado} ${cobrado} ${subido}`)
  }
  expect(suertes.size).toBeGreaterThan(1)
})

test('what was done without network before the count corrects it; what was done later is refused', async () => {
  const caja = await abrir(randomUUID(), hace(60))
  const pedido = await pedir()
  await contar(caja, 590)
  expect(await sesion(caja)).toMatchObject({ expected_cash: 500, discrepancy: 90 })

  await subirRetiro(caja, randomUUID(), hace(30))
  await cobrar(caja, pedido, hace(20))
  expect(await sesion(caja)).toMatchObject({ expected_cash: 590, discrepancy: 0 })
  // A withdrawal that is written down after the count would explain any money that was missing. One note tells of a whole
  // outage, until a manager has seen it.
  const encargado = await clienteDe('encargado')
  const notas = async () =>
    (await encargado.from('conflictos_sync').select('id, payload').eq('tipo', 'corte').order('created_at'))
      .data
  const nota = {
    id: expect.any(String),
    payload: {
      session_id: caja,
      capturo: taqueria.cuentas.cajero,
      antes: 500,
      esperado: 590,
      sin_efectivo: 0,
    },
  }
  expect(await notas()).toEqual([nota])
  await llamar('encargado', 'resolver_conflicto_sync', { p_id: (await notas())?.[0]?.id, p_nota: '' })
  await subirRetiro(caja, randomUUID(), hace(10))
  const otra = { ...nota, payload: { ...nota.payload, antes: 590, esperado: 580 } }
  expect(await notas()).toEqual([nota, otra])
  // Whoever had the drawer does not settle what is told of it.
  const nombrar = (rol: string) =>
    taqueria.servidor.base.consultar('update user_roles set role = $1 where user_id = $2', [
      rol,
      taqueria.cuentas.cajero,
    ])
  await nombrar('co_admin')
  await expect(
    llamar('cajero', 'resolver_conflicto_sync', { p_id: (await notas())?.[1]?.id, p_nota: '' }),
  ).rejects.toThrow('otra persona')
  await nombrar('cajero')

  expect(await lograr(subirRetiro(caja))).toBe(false)
  expect(await lograr(cobrar(caja, await pedir()))).toBe(false)
  expect((await retirar(caja)).error).toEqual(rechazo)
})

test('cash that goes into a counted drawer as a card’s does not go unseen', async () => {
  const caja = await abrir(randomUUID(), hace(60))
  const pedidos = [await pedir(), await pedir()]
  await contar(caja, 500)
  for (const pedido of pedidos) await cobrar(caja, pedido, hace(20), 'tarjeta')
  const { data } = await (await clienteDe('encargado'))
    .from('conflictos_sync')
    .select('error, payload')
    .eq('payload->>session_id', caja)
  expect(data).toEqual([
    {
      error: expect.stringContaining('sin efectivo'),
      payload: expect.objectContaining({ antes: 500, esperado: 500, sin_efectivo: 200 }),
    },
  ])
})

test('no session ends without its count, which alone tells whether money is missing', async () => {
  const caja = await abrir()
  expect((await contar(caja, null)).error).toMatchObject({ message: 'Ingresa el efectivo contado' })
  await contar(caja, 500)
})

test('a drawer whose cashier has left is counted by the administration, which signs for it', async () => {
  const caja = await abrir()
  const contar = async (quien: Persona) =>
    (
      await (
        await clienteDe(quien)
      )
        .from('cash_register_sessions')
        .update({ status: 'closed', actual_cash: 480 })
        .eq('id', caja)
        .select('discrepancy, notes')
    ).data
  const sinCajero = async () =>
    (await llamar<{ id: string }[]>('admin', 'cajas_sin_cajero', { p_branch: centro })).map(({ id }) => id)
  expect([await contar('admin'), await sinCajero()]).toEqual([[], []])
  const { base } = taqueria.servidor
  await base.consultar('delete from user_branches where user_id = $1', [taqueria.cuentas.cajero])
  await base.consultar(`update profiles set full_name = 'Ada' where user_id = $1`, [taqueria.cuentas.admin])
  expect([await contar('otroCajero'), await sinCajero()]).toEqual([[], [caja]])
  await base.consultar('insert into user_branches values ($1, $2)', [taqueria.cuentas.cajero, centro])
  expect(await sinCajero()).toEqual([])
  await base.consultar('update branches set is_active = false where id = $1', [centro])
  expect(await contar('admin')).toEqual([{ discrepancy: -20, notes: 'La contó Ada' }])
  await base.consultar('update branches set is_active = true where id = $1', [centro])
})

test('the closing is declared once, by the cashier whose session it is', async () => {
  const p_session = await abrir()
  const declarar = (quien: Persona) =>
    llamar(quien, 'declarar_cierre', { p_branch: centro, p_session, p_hubo: true })
  await expect(declarar('otroCajero')).rejects.toEqual(rechazo)
  await declarar('cajero')
  await expect(declarar('cajero')).rejects.toThrow('ya se declaró')
})

test('each device has a code of its own in the branch and keeps it', async () => {
  const registrar = (p_device_id: string) =>
    llamar<string>('mesero', 'registrar_dispositivo_pos', { p_branch: centro, p_device_id, p_nombre: 'Caja' })
  const equipos = Array.from({ length: 6 }, () => randomUUID())
  const codigos = await Promise.all(equipos.map(registrar))
  expect(new Set(codigos).size).toBe(6)
  expect(await Promise.all(equipos.map(registrar))).toEqual(codigos)
})

test('a refused operation is kept once, and a manager accepts the difference', async () => {
  const p_op_id = randomUUID()
  const registrar = (p_error: string) =>
    llamar<string>('cajero', 'registrar_conflicto_sync', {
      p_op_id,
      p_tipo: 'cobrar',
      p_payload: { monto: 100 },
      p_error,
      p_branch: centro,
    })
  const id = await registrar('PIN incorrecto')
  expect(await registrar('La cuenta ya se cobró')).toBe(id)

  const resolver = (quien: Persona, p_nota: string) =>
    llamar(quien, 'resolver_conflicto_sync', { p_id: id, p_nota })
  const leer = async (quien: Persona) =>
    (await (await clienteDe(quien)).from('conflictos_sync').select().eq('op_id', p_op_id)).data
  // It stays open with what the cashier has to say about it.
  await expect(resolver('cajero', 'Faltaron 100')).rejects.toEqual(rechazo)
  await expect(resolver('mesero', 'No fue mía')).rejects.toEqual(rechazo)
  await expect(resolver('vecino', 'Nada')).rejects.toEqual(rechazo)
  const conflicto = { id, error: 'La cuenta ya se cobró', nota: 'Faltaron 100' }
  expect(await leer('encargado')).toMatchObject([{ ...conflicto, resuelto_at: null }])
  await resolver('encargado', '')
  await registrar('La cuenta ya se cobró')
  expect(await leer('encargado')).toMatchObject([{ ...conflicto, resuelto_at: expect.any(String) }])
  expect(await leer('cajero')).toEqual([])
  // Who has seen that something was late has not seen that it was refused in the end.
  await registrar('Esa caja ya se cerró')
  expect(await leer('encargado')).toMatchObject([{ id, resuelto_at: null }])
})

test('money that a colleague has taken for an open account is asked about also when a manager has seen the note', async () => {
  const pedido = randomUUID()
  const p_id = await llamar('cajero', 'registrar_conflicto_sync', {
    p_op_id: randomUUID(),
    p_tipo: 'cobrar',
    p_payload: { order_ids: [pedido], monto: 180 },
    p_error: 'Sin subir',
    p_branch: centro,
  })
  const cobrado = () => llamar('cajero', 'cobros_sin_registrar', { p_pedidos: [pedido] })
  expect(await cobrado()).toMatchObject([{ monto: 180 }])
  await llamar('encargado', 'resolver_conflicto_sync', { p_id, p_nota: '' })
  expect(await cobrado()).toMatchObject([{ monto: 180 }])
})

test('the till hears of a round that only a waiter’s phone knows of, and not once it has arrived', async () => {
  const paraLlevar = {
    p_branch_id: centro,
    p_tipo: 'para_llevar',
    p_items: [{ product_id: taco, quantity: 1 }],
  }
  const pedir = (p_clave: string) =>
    llamar<{ order_id: string }>('cajero', 'crear_pedido_local', { ...paraLlevar, p_clave })
  const { order_id } = await pedir(randomUUID())
  const [perdida, llegada] = [randomUUID(), randomUUID()]
  await pedir(llegada)
  const items = [{ nombre: 'Agua', quantity: 1, precio_cliente: 40 }]
  for (const clave of [perdida, llegada]) {
    await llamar('mesero', 'registrar_conflicto_sync', {
      p_op_id: clave,
      p_tipo: 'agregar_ronda',
      p_payload: { order_id, clave, items },
      p_error: 'Sin subir',
      p_branch: centro,
    })
  }
  const faltan = (quien: Persona) => llamar(quien, 'rondas_sin_registrar', { p_pedidos: [order_id] })
  expect(await faltan('cajero')).toEqual([{ op_id: perdida, renglones: items }])
  expect(await faltan('vecino')).toEqual([])
  await pedir(perdida)
  expect(await faltan('cajero')).toEqual([])
})

test('what had arrived, though a colleague’s device has not heard of it, is no difference', async () => {
  const [caja, pedido, p_clave, retiro] = [await abrir(), await pedir(), randomUUID(), randomUUID()]
  await llamar('cajero', 'cobrar_cuenta', {
    p_order_ids: [pedido],
    p_pagos: [{ metodo: 'efectivo', monto: 100 }],
    p_session_id: caja,
    p_clave,
  })
  await subirRetiro(caja, retiro)
  const casos = [
    ['cobrar', { clave: p_clave, order_ids: [pedido], monto: 100 }],
    ['retiro', { withdrawal_id: retiro, monto: 10 }],
    ['abrir_caja', { session_id: caja }],
    ['cobrar', { clave: p_clave, order_ids: [randomUUID()], monto: 100 }],
  ] as const
  const ids = []
  for (const [p_tipo, p_payload] of casos) {
    const nota = { p_op_id: randomUUID(), p_error: 'Sin subir', p_branch: centro }
    ids.push(await llamar<string>('otroCajero', 'registrar_conflicto_sync', { ...nota, p_tipo, p_payload }))
  }
  const { data } = await (await clienteDe('encargado'))
    .from('conflictos_sync')
    .select('id')
    .in('id', ids)
    .is('resuelto_at', null)
  expect(data).toEqual([{ id: ids[3] }])
})

test('guests are not asked for what those before them ordered at the table, and have paid', async () => {
  const caja = await abrir()
  const sentar = async () =>
    (
      await llamar<{ order_id: string }>('cajero', 'crear_pedido_local', {
        p_branch_id: centro,
        p_tipo: 'mesa',
        p_table_id: mesa,
        p_items: [{ product_id: taco, quantity: 1 }],
        p_clave: randomUUID(),
      })
    ).order_id
  const anotar = (p_tipo: string, datos: object) =>
    llamar('mesero', 'registrar_conflicto_sync', {
      p_op_id: randomUUID(),
      p_tipo,
      p_payload: { clave: randomUUID(), ...datos },
      p_error: 'Sin subir',
      p_branch: centro,
    })
  const enElTelefono = (order_id: string) =>
    anotar('crear_pedido', { order_id, tipo: 'mesa', table_id: mesa, creado_en: hace(0), items: [] })
  const faltan = async (pedido: string) =>
    (await llamar<unknown[]>('cajero', 'rondas_sin_registrar', { p_pedidos: [pedido] })).length

  const primeros = await sentar()
  await enElTelefono(randomUUID())
  expect(await faltan(primeros)).toBe(1)
  await llamar('cajero', 'cobrar_cuenta', {
    p_order_ids: [primeros],
    p_pagos: [{ metodo: 'efectivo', monto: 100 }],
    p_session_id: caja,
    p_clave: randomUUID(),
  })
  const segundos = await sentar()
  expect(await faltan(segundos)).toBe(0)

  const pagado = randomUUID()
  await enElTelefono(pagado)
  expect(await faltan(segundos)).toBe(1)
  await anotar('cobrar', { order_ids: [pagado], monto: 100 })
  expect(await faltan(segundos)).toBe(0)
})

test('a waiter’s note charges nobody, and a manager’s own waits for somebody else', async () => {
  const p_pedidos = [randomUUID()]
  const anotar = (quien: Persona, p_op_id: string, cobro: Persona = 'cajero') =>
    llamar<string>(quien, 'registrar_conflicto_sync', {
      p_op_id,
      p_tipo: 'cobrar',
      p_payload: { order_ids: p_pedidos, monto: 100, capturo: taqueria.cuentas[cobro] },
      p_error: 'x',
      p_branch: centro,
    })
  const dicen = (quien: Persona = 'otroCajero') => llamar(quien, 'cobros_sin_registrar', { p_pedidos })
  const delCajero = randomUUID()
  const p_id = await anotar('encargado', randomUUID(), 'encargado')
  await anotar('mesero', randomUUID(), 'mesero')
  expect(await dicen()).toEqual([])
  // The waiter had the till's next turn: its cashier can be asked, and says the same himself once he is back.
  await anotar('mesero', delCajero)
  expect(await dicen()).toMatchObject([{ monto: 100, cobro: expect.any(String) }])
  await anotar('cajero', delCajero)
  expect(await dicen()).toMatchObject([{ monto: 100, cobro: null, ajeno: { monto: 100 } }])
  // His own drawer waits until his charge is settled.
  expect(await dicen('cajero')).toMatchObject([{ monto: 100, ajeno: null }])
  for (const rol of ['co_admin', 'encargado']) {
    await taqueria.servidor.base.consultar('update user_roles set role = $1 where user_id = $2', [
      rol,
      taqueria.cuentas.encargado,
    ])
    await expect(llamar('encargado', 'resolver_conflicto_sync', { p_id, p_nota: '' })).rejects.toThrow(
      'otra persona',
    )
    const suyas = (await clienteDe('encargado')).from('conflictos_sync').select('id').eq('id', p_id)
    expect((await suyas).data).toEqual([])
  }
  await llamar('admin', 'resolver_conflicto_sync', { p_id, p_nota: '' })
})

test('what was refused and arrives after all is no difference any more', async () => {
  const caja = await abrir()
  const p_withdrawal_id = randomUUID()
  const p_clave = `cobro-${randomUUID()}`
  const registrar = (p_tipo: string, p_payload: object) =>
    llamar<string>('cajero', 'registrar_conflicto_sync', {
      p_op_id: randomUUID(),
      p_tipo,
      p_payload,
      p_error: 'Esa caja ya se cerró',
      p_branch: centro,
    })
  const retiro = await registrar('retiro', { withdrawal_id: p_withdrawal_id, monto: 10 })
  const pagos = [{ monto: 60 }, { monto: 40 }]
  const pagada = randomUUID()
  const cobro = await registrar('cobrar', { clave: p_clave, pagos, monto: 100, order_ids: [pagada] })
  const enOtraCaja = () => llamar('cajero', 'cobros_sin_registrar', { p_pedidos: [pagada, p_withdrawal_id] })
  expect(await enOtraCaja()).toMatchObject([{ monto: 100 }])
  const encargado = await clienteDe('encargado')
  const abiertos = async () => {
    const { data } = await encargado
      .from('conflictos_sync')
      .select('id')
      .in('id', [retiro, cobro])
      .is('resuelto_at', null)
    return data?.map(({ id }) => id)
  }
  await subirRetiro(caja, p_withdrawal_id)
  expect(await abiertos()).toEqual([cobro])

  const vender = async (quantity: number, p_nuevo_order_id = randomUUID()) => {
    const { order_id } = await llamar<{ order_id: string }>('cajero', 'crear_pedido_local', {
      p_branch_id: centro,
      p_tipo: 'para_llevar',
      p_items: [{ product_id: taco, quantity }],
      p_clave: randomUUID(),
      p_nuevo_order_id,
    })
    await llamar('cajero', 'cobrar_cuenta', {
      p_order_ids: [order_id],
      p_pagos: [{ metodo: 'efectivo', monto: quantity * 100 }],
      p_session_id: caja,
      p_clave,
    })
  }
  // Neither a staff meal nor another sale under its key makes up for the money.
  await llamar('cajero', 'registrar_consumo_interno', {
    p_branch: centro,
    p_kind: 'personal',
    p_items: [{ product_id: taco, quantity: 1 }],
    p_person: 'Caro',
    p_clave,
  })
  await vender(2)
  // As much money, from another table.
  await vender(1)
  expect(await abiertos()).toEqual([cobro])
  await vender(1, pagada)
  expect(await abiertos()).toEqual([])
  expect(await enOtraCaja()).toEqual([])
})
