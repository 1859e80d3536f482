/*
 * Tests the loyalty club from the till's side: earning with a purchase, using balance with a code
 * sent by SMS, expiry, corrections, figures and notices to managers. Nearly everything goes
 * through database functions called as a certain member of staff; direct SQL serves to move dates
 * back, change the rules or skip the SMS. The tests share one restaurant, one open till and the
 * balances that earlier tests left, so their order matters and sums in one test build on those
 * before it. Tests that change the club's rules affect the later ones, which is why the
 * percentages are set again on the way.
 */
import { randomUUID } from 'node:crypto'
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

const celular = '5512345678'
let taqueria: Taqueria
let caja: string
// The till has to be open before anything can be charged, as each sale passes its session. With
// pct_dias at 5 the expected sums do not depend on the weekday on which the tests run.
beforeAll(async () => {
  taqueria = await abrirTaqueria()
  caja = await taqueria.abrirCaja('cajero')
  await taqueria.servidor.base.ejecutar(`update club_config set pct_dias = 5`)
})
afterAll(() => taqueria.cerrar())

const llamar = <T = Record<string, unknown>>(
  funcion: string,
  argumentos: object,
  quien: Persona = 'cajero',
) => taqueria.llamar<T>(quien, funcion, argumentos)
/**
 * The type says strings although amounts arrive in it too, so callers wrap saldo in Number before
 * they calculate with it.
 */
const buscar = (p_dato: string) => llamar<Record<string, string>>('club_buscar', { p_dato })

/** Sells so many tacos for 100 each. */
async function vender(tacos: number, mas: Record<string, unknown> = {}): Promise<string> {
  // The key is new for each call, so two sales of the same size stay two orders.
  const { order_id } = await llamar<{ order_id: string }>('crear_pedido_local', {
    p_branch_id: casa.centro,
    p_tipo: 'para_llevar',
    p_items: [{ product_id: casa.taco, quantity: tacos }],
    p_clave: randomUUID(),
  })
  // Cash covers what the balance does not: one taco with p_club 60 is charged 40 in cash. The
  // extra fields are spread last and could replace the payment or the till as well.
  await llamar('cobrar_cuenta', {
    p_order_ids: [order_id],
    p_pagos: [{ metodo: 'efectivo', monto: tacos * 100 - Number(mas.p_club ?? 0) }],
    p_session_id: caja,
    p_clave: randomUUID(),
    ...mas,
  })
  return order_id
}

/**
 * A null name leaves it to the function to find one, which the test with two tills relies on.
 */
const ligar = (pedidos: string[], telefono: string, club: boolean, nombre: string | null = null) =>
  llamar('caja_ligar_cliente', {
    p_order_ids: pedidos,
    p_phone: telefono,
    p_name: nombre,
    p_acepta: null,
    p_club: club,
  })

/**
 * Goes through the web function with the token of the chosen person. When the function answers
 * with an error status, the client puts the raw response into error.context, so its JSON is
 * returned and tests can compare refusals like normal answers.
 */
async function pedirCodigo(customer_id: string | undefined, quien: Persona = 'cajero') {
  const token = await taqueria.servidor.token(taqueria.cuentas[quien])
  const { data, error } = await taqueria.servidor
    .cliente(token)
    .functions.invoke('club', { body: { accion: 'enviar_codigo', customer_id } })
  return error ? error.context.json() : data
}

/**
 * Takes the file whose name sorts last as the newest message, so it must be read before another
 * code is sent. With no message at all the path is the folder itself and reading it fails.
 */
async function leerSms(): Promise<string> {
  const buzon = join(taqueria.servidor.carpetaDatos, 'sms')
  const ultimo = (await readdir(buzon)).sort().at(-1) ?? ''
  return readFile(join(buzon, ultimo), 'utf8')
}

describe('a customer', () => {
  test('joins with a purchase, earns it once, and is found by phone and by card', async () => {
    // A well-formed phone counts as found even before anybody has joined with it, and miembro
    // tells the difference. An unknown card number, further down, is answered with encontrado
    // false.
    expect(await buscar(celular)).toMatchObject({ encontrado: true, miembro: false, telefono: celular })
    const pedido = await vender(4)
    // Four tacos cost 400, of which 5 % is 20, and the welcome bonus adds 50: 70 in all.
    const ligado = { club_ganado: 70, club_saldo: 70, visitas: 1 }
    expect(await ligar([pedido], celular, true, 'Ana')).toEqual({
      ...ligado,
      nuevo: true,
      club_inscrito: true,
    })
    // The same number written with its country prefix must lead to the same customer. Linking the
    // purchase again repeats the figures, and neither the 70 nor the visit is counted twice.
    expect(await ligar([pedido], `+52 1 55 1234 5678`, true)).toEqual({
      ...ligado,
      nuevo: false,
      club_inscrito: false,
    })
    // Somebody else's phone on the same purchase would earn it a second time.
    await expect(ligar([pedido], '5500000000', true)).rejects.toThrow('otro cliente')
    // Even the administrator is refused here, because the sale was charged at the cashier's till
    // and not at one of his own.
    await expect(
      taqueria.llamar('admin', 'caja_ligar_cliente', {
        p_order_ids: [pedido],
        p_phone: celular,
        p_name: null,
        p_acepta: null,
        p_club: false,
      }),
    ).rejects.toThrow('tu caja')

    const ana = await buscar(celular)
    // The balance can be used because 70 is above the minimum of 50.
    expect(ana).toMatchObject({ miembro: true, nombre: 'Ana', saldo: 70, puede_usar: true, pct_hoy: 5 })
    // The card number is found with spaces in place of its hyphens, as somebody may read it out or
    // type it.
    expect(await buscar(ana.codigo?.replaceAll('-', ' ') ?? '')).toEqual(ana)
    expect(await buscar('CL 0000 0000')).toMatchObject({ encontrado: false, miembro: false })
  })

  test('of whom two tills hear at once is written down once', async () => {
    const pedidos = await Promise.all([vender(1), vender(1), vender(1)])
    // With the name that was said when they were ordered.
    await taqueria.servidor.base.consultar(
      `update orders set customer_name = 'Iris', customer_phone = '55 8765 4321' where id = any ($1)`,
      [pedidos],
    )
    // Three links for a phone that nobody has yet run at once, and exactly one of them may create
    // the customer.
    const ligados = await Promise.all(pedidos.map((pedido) => ligar([pedido], '5587654321', true)))
    expect(ligados.map(({ nuevo }) => nuevo).sort()).toEqual([false, false, true])
    // Each purchase of 100 earns 5 and is too small for the welcome bonus, so the balances seen
    // are 5, 10 and 15. The default sort compares them as text, which puts 5 last.
    expect(ligados.map(({ club_saldo }) => club_saldo).sort()).toEqual([10, 15, 5])
    // No name was given when linking, so it comes from the order.
    expect(await buscar('5587654321')).toMatchObject({ nombre: 'Iris' })
  })
})

describe('balance', () => {
  test('is used with the code that only the member gets, and once', async () => {
    const { customer_id } = await buscar(celular)
    const autorizar = (p_codigo: string, p_monto = 60) =>
      llamar('club_autorizar', { p_customer: customer_id, p_monto, p_codigo })
    // Browsers send the same again by themselves when the answer gets lost.
    for (const _ of ['sent', 'repeated']) {
      // The second request gets the same answer as the first instead of the refusal to wait a
      // minute, and shows just the last four digits of the phone.
      expect(await pedirCodigo(customer_id)).toEqual({ termina_en: '5678' })
    }
    // The neighbour works for another restaurant, to whom this customer must look as if he did not
    // exist.
    expect(await pedirCodigo(customer_id, 'vecino')).toEqual({ error: 'Ese cliente ya no existe' })
    // The code is the six digits at the start of a line with a space behind them. If the text of
    // the message changes, the code comes out empty and the steps below fail.
    const [, codigo = ''] = /^(\d{6}) /m.exec(await leerSms()) ?? []

    await expect(autorizar(codigo, 71)).rejects.toThrow('Su saldo es de $70')
    // Picks a code that is certain to be wrong, even if the real one happens to be 000000. Neither
    // this attempt nor the one for 71 uses the code up, since it still works on the next line.
    await expect(autorizar(codigo === '000000' ? '111111' : '000000')).rejects.toThrow('no es correcto')
    const { monto, autorizacion } = await autorizar(codigo)
    // Browsers send the same again by themselves when the answer gets lost.
    expect(await autorizar(codigo)).toEqual({ monto, autorizacion })
    // Repeating the same amount gives back the same authorisation, but the code cannot be turned
    // to another amount.
    await expect(autorizar(codigo, 50)).rejects.toThrow('ya no sirve')
    expect(await pedirCodigo(customer_id)).toEqual({ error: expect.stringContaining('espera un minuto') })
    await vender(1, { p_club: monto, p_club_autorizacion: autorizacion })
    // 60 used, 5 % of the other 40 earned.
    expect(await buscar(celular)).toMatchObject({ saldo: 12, puede_usar: false })
  })

  test('is safe from guessing', async () => {
    const { customer_id } = await buscar(celular)
    // Brings the balance from 12 to 100, enough to ask for 50.
    await llamar('club_ajuste', { p_customer: customer_id, p_monto: 88, p_motivo: 'Disculpa' }, 'admin')
    // Makes the last message look two minutes old, otherwise the wait of one minute would stop the
    // next code.
    await taqueria.servidor.base.ejecutar(
      `update privado.sms_enviados set created_at = now() - interval '2 minutes'`,
    )
    await pedirCodigo(customer_id)
    const [, codigo = ''] = /^(\d{6}) /m.exec(await leerSms()) ?? []
    // Takes 000000 to 000019 and drops the right code if it is among them, which leaves 19 or 20
    // wrong ones, well above the five that get compared.
    const malos = Array.from({ length: 20 }, (_, i) => String(i).padStart(6, '0')).filter((c) => c !== codigo)
    // They are sent at once on purpose: a counter that is read and written without a lock would
    // let more of them through than one after the other. All are refused, hence allSettled.
    const intentos = await Promise.allSettled(
      malos.map((p_codigo) => llamar('club_autorizar', { p_customer: customer_id, p_monto: 50, p_codigo })),
    )
    // Counts the attempts that were really compared with the code. The others must have been
    // turned away with a different message.
    const comparados = intentos.filter(
      (uno) => uno.status === 'rejected' && uno.reason.message.includes('no es correcto'),
    )
    expect(comparados).toHaveLength(5)
    // After five wrong attempts the right code is worthless as well, so guessing on gains nothing.
    await expect(
      llamar('club_autorizar', { p_customer: customer_id, p_monto: 50, p_codigo: codigo }),
    ).rejects.toThrow('ya no sirve')
  })

  test('sends no code to one customer after another', async () => {
    const { customer_id } = await buscar(celular)
    // Raises the stored counters instead of sending that many messages. The refusal expected is
    // the one about many codes, not the one about waiting a minute.
    await taqueria.servidor.base.ejecutar(`update privado.intentos set veces = 60 where clave like 'sms %'`)
    expect(await pedirCodigo(customer_id)).toEqual({ error: expect.stringContaining('muchos códigos') })
  })

  test('is corrected by the administration with a reason, never below zero', async () => {
    const { customer_id } = await buscar(celular)
    const ajustar = (p_monto: number, quien: Persona = 'admin', mas = {}) =>
      llamar('club_ajuste', { p_customer: customer_id, p_monto, p_motivo: 'Error', ...mas }, quien)
    // The balance stands at 100, so taking away 101 would leave -1.
    await expect(ajustar(-101)).rejects.toThrow('por debajo de cero')
    await expect(ajustar(10, 'cajero')).rejects.toThrow('permiso')
    await expect(ajustar(10, 'vecino')).rejects.toThrow('ya no existe')
    // Sent again after its answer was lost.
    await ajustar(-20, 'admin', { p_clave: 'una' })
    await ajustar(-20, 'admin', { p_clave: 'una' })
    const estado = await llamar('club_estado', { p_company: casa.empresa, p_customer: customer_id }, 'admin')
    // The two corrections with the same key count once: 100 - 20 = 80. The spending is 400 from
    // the first purchase and 40 from the second, whose other 60 were paid with balance. The
    // missing 4560 complete it to 5000.
    expect(estado).toMatchObject({ saldo: 80, gasto_ventana: 440, falta_oro: 4560 })
    // Newest first. The six entries are the purchase, the welcome, the use of 60, the 2 earned on
    // it, the gift of 88 and this correction. The length is compared as well, so a seventh from
    // the repeated call would be noticed.
    expect(estado.movimientos).toMatchObject([
      { tipo: 'ajuste', monto: -20, nota: 'Error' },
      {},
      {},
      {},
      {},
      {},
    ])
  })
})

test('the rules change for the own restaurant only, and only to what makes sense', async () => {
  const guardar = (cambios: object, quien: Persona = 'admin') =>
    llamar('club_guardar_config', { p: { company_id: casa.empresa, ...cambios } }, quien)
  await expect(guardar({ pct_base: 101 })).rejects.toThrow('Revisa los números')
  // Days of the week run from 1 to 7, as in the isodow used further down.
  await expect(guardar({ dias_dobles: [8] })).rejects.toThrow('Revisa los números')
  await guardar({ pct_base: 99 }, 'vecino')
  // With no double days the percentage of today equals the base on any weekday, so pct_hoy can be
  // expected as 3.5.
  await guardar({ pct_base: 3.5, dias_dobles: [] })
  expect(await buscar('5599999999')).toMatchObject({ pct_base: 3.5, pct_hoy: 3.5, minimo_uso: 50 })
})

test('the figures tell what the club owes, gave and took', async () => {
  // Gives the date in UTC, while the restaurant has its own zone. Asking until tomorrow keeps
  // today's sales inside the period wherever the local day ends.
  const dia = (mas: number) => new Date(Date.now() + mas * 86_400_000).toISOString().slice(0, 10)
  const resumir = (p_branch: string | null) =>
    llamar('club_resumen', { p_desde: dia(-3), p_hasta: dia(1), p_branch }, 'admin')
  // A sale without a customer: it must raise venta_total and leave the figures of the members
  // alone.
  await vender(2)
  // Pending is 80 of Ana and 15 of Iris. Given are 20, 2 and 15 from purchases plus 50 of welcome,
  // without corrections by hand. Sales are 400 + 300 + 100 + 200 less the 60 paid with balance, so
  // 940; without the anonymous 200 that leaves 740 for members, in five orders.
  const resumen = {
    activo: true,
    miembros: 2,
    nuevos: 2,
    saldo_pendiente: 95,
    clientes_con_saldo: 2,
    entregado: 87,
    bonos: 50,
    usado: 60,
    vencido: 0,
    venta_total: 940,
    venta_miembros: 740,
    pedidos_miembros: 5,
    miembros_compraron: 2,
    clientes_no_miembros: 0,
    pedidos_no_miembros_identificados: 0,
  }
  expect(await resumir(null)).toEqual(resumen)
  // Everything so far was sold in this one branch, so the filter changes nothing.
  expect(await resumir(casa.centro)).toEqual(resumen)

  // Orders, memberships and movements move back together, so that they still fit each other in
  // time. The 95 that were pending must then show up as expired in the same period.
  await taqueria.servidor.base.ejecutar(`
    update orders set created_at = created_at - interval '92 days', paid_at = paid_at - interval '92 days';
    update club_miembros set created_at = created_at - interval '92 days';
    update club_movimientos set created_at = created_at - interval '92 days'`)
  expect(await resumir(null)).toMatchObject({ saldo_pendiente: 0, clientes_con_saldo: 0, vencido: 95 })
})

describe('an account of several orders', () => {
  // An earlier test left the base at 3.5 %. The sums below need 5 %, on any weekday.
  beforeAll(() => taqueria.servidor.base.ejecutar('update club_config set pct_base = 5, pct_dias = 5'))

  // Without an id the field drops out of the JSON, and the order belongs to nobody until it is
  // charged or linked.
  const pedir = async (quantity: number, id?: string) =>
    (
      await llamar<{ order_id: string }>('crear_pedido_local', {
        p_branch_id: casa.centro,
        p_tipo: 'para_llevar',
        p_items: [{ product_id: casa.taco, quantity }],
        p_clave: randomUUID(),
        p_cliente: { id },
      })
    ).order_id
  const cobrar = (p_order_ids: string[], monto: number, mas = {}) =>
    llamar('cobrar_cuenta', {
      p_order_ids,
      p_pagos: [{ metodo: 'efectivo', monto }],
      p_session_id: caja,
      p_clave: randomUUID(),
      ...mas,
    })
  const eliminar = (pedido: string) =>
    llamar('eliminar_venta', { p_order_ids: [pedido], p_justificacion: 'Error' }, 'encargado')
  const telefono = '5522223333'
  const saldo = async () => Number((await buscar(telefono)).saldo)
  /** As after a right code. */
  const autorizar = async (monto: number, quien = telefono) => {
    // Writes the permission that a right code would have produced, which spares these tests the
    // message and its waiting times.
    const [permiso] = await taqueria.servidor.base.consultar<{ id: string }>(
      `insert into privado.autorizaciones_del_club (customer_id, monto) values ($1, $2) returning id`,
      [(await buscar(quien)).customer_id, monto],
    )
    return { p_club: monto, p_club_autorizacion: permiso?.id }
  }

  test('brings the welcome bonus of a first sale that was deleted and charged anew', async () => {
    const nuevo = '5566667777'
    // A sale of 300 earns 15 and brings the welcome of 50, so 65. Deleted, it leaves 0; charged
    // anew it gives 65 again, because the bonus went back with the first sale. Another sale then
    // adds just 15, and 80 is less than twice 65.
    const sumar = async () => {
      const venta = await vender(3)
      await ligar([venta], nuevo, true)
      return { venta, saldo: Number((await buscar(nuevo)).saldo) }
    }
    const primera = await sumar()
    await eliminar(primera.venta)
    expect(Number((await buscar(nuevo)).saldo)).toBe(0)
    expect((await sumar()).saldo).toBe(primera.saldo)
    expect((await sumar()).saldo).toBeLessThan(2 * primera.saldo)
  })

  test('earns once, and each of them gives back its part when it is deleted', async () => {
    await ligar([await vender(2)], telefono, true)
    const { customer_id } = await buscar(telefono)
    const antes = await saldo()

    // Only the first order names the customer, yet the account is charged as a whole, so she earns
    // 5 % of 1000. Linking the second one afterwards must report the same 50 and add nothing.
    const [uno, otro] = [await pedir(1, customer_id), await pedir(9)]
    await cobrar([uno, otro], 1000)
    expect(await saldo()).toBe(antes + 50)
    expect(await ligar([otro], telefono, true)).toMatchObject({ club_ganado: 50, club_saldo: antes + 50 })
    await eliminar(otro)
    // The deleted order was 900 of the 1000 and takes its 45 with it. The 5 of the small one stay.
    expect(await saldo()).toBe(antes + 5)

    const dia = (mas: number) => new Date(Date.now() + mas * 86_400_000).toISOString().slice(0, 10)
    // Reads what was given and used in the days around now, to compare the figures before the next
    // account with those after all of it has been deleted.
    const movido = async () => {
      const periodo = { p_desde: dia(-1), p_hasta: dia(1) }
      const { entregado, usado } = await llamar<Record<string, number>>('club_resumen', periodo, 'admin')
      return { entregado, usado }
    }
    const sinElla = await movido()
    const [chico, grande] = [await pedir(1), await pedir(3)]
    // The account costs 400, of which 40 come from the balance and 360 in cash, and 5 % of the
    // cash is 18. No order names a customer here; the permission does.
    await cobrar([chico, grande], 360, await autorizar(40))
    expect(await saldo()).toBe(antes + 5 - 40 + 18)
    await eliminar(grande)
    // The larger order is three quarters of the account, so 30 of the 40 come back and 13.50 of
    // the 18 are taken away, which leaves -10 and +4.50.
    expect(await saldo()).toBe(antes + 5 - 10 + 4.5)
    await eliminar(chico)
    expect(await movido()).toEqual(sinElla)
  })

  test('is paid with balance while another till allows the next use, and neither waits for the other for ever', async () => {
    const { customer_id } = await buscar(telefono)
    // Which of the two calls comes first changes from round to round. One round could pass by
    // luck, so there are twenty.
    for (let vuelta = 0; vuelta < 20; vuelta++) {
      const pedido = await pedir(1)
      const permiso = await autorizar(1)
      const codigo = String(100_000 + vuelta)
      // The code is stored as a hash, because that is how it gets compared. The low cost of 4
      // keeps twenty rounds quick.
      await taqueria.servidor.base.consultar(
        `insert into club_codigos (customer_id, codigo, vence_at)
         values ($1, extensions.crypt($2, extensions.gen_salt('bf', 4)), now() + interval '1 minute')`,
        [customer_id, codigo],
      )
      // Both calls touch the balance of the same member. If they took their locks in a different
      // order they could block each other, and Postgres would end one of them with an error of its
      // own. P0001 is the code of an exception raised on purpose, so a charge that fails may fail
      // with that and nothing else.
      const [cobro] = await Promise.allSettled([
        cobrar([pedido], 99, permiso),
        llamar('club_autorizar', { p_customer: customer_id, p_monto: 50, p_codigo: codigo }),
      ])
      // Whoever comes first decides; the other hears why.
      if (cobro.status === 'rejected') expect(cobro.reason).toMatchObject({ code: 'P0001' })
    }
  })

  test('is paid with the balance of a friend, who treats him likewise at the other till', async () => {
    // The second friend joins with a purchase of 900, so her balance lasts for the ten rounds of 1
    // each.
    const socios = [telefono, '5533334444']
    await ligar([await vender(9)], '5533334444', true)
    const cajeros = [
      ['cajero', caja],
      ['otroCajero', await taqueria.abrirCaja('otroCajero')],
    ] as const
    for (let vuelta = 0; vuelta < 10; vuelta++) {
      // Prepares order and permission for both tills and returns the charges as functions that
      // have not been started. If they were sent right here, the slower preparation of one would
      // keep them from overlapping.
      const cobros = await Promise.all(
        cajeros.map(async ([quien, p_session_id], n) => {
          // The order belongs to one friend and the permission to the other, the reverse at the
          // second till. The two charges thus need the same two members in opposite roles, the
          // typical way into a deadlock.
          const pedido = await pedir(1, (await buscar(socios[n] ?? '')).customer_id)
          const permiso = await autorizar(1, socios[1 - n])
          return () =>
            llamar(
              'cobrar_cuenta',
              {
                p_order_ids: [pedido],
                p_pagos: [{ metodo: 'efectivo', monto: 99 }],
                p_session_id,
                p_clave: randomUUID(),
                ...permiso,
              },
              quien,
            )
        }),
      )
      // Both start together, and a single failure fails the test.
      await Promise.all(cobros.map((cobro) => cobro()))
    }
  })
})

test('a charge that waited without network brings its customer after the till was closed', async () => {
  const { order_id } = await llamar<{ order_id: string }>('crear_pedido_local', {
    p_branch_id: casa.centro,
    p_tipo: 'para_llevar',
    p_items: [{ product_id: casa.taco, quantity: 1 }],
    p_clave: randomUUID(),
  })
  // Taken before the till is closed, so that the payment lies within its session although it is
  // sent afterwards.
  const paid_at = new Date().toISOString()
  // Closes the session that the test before this one opened for otroCajero. Run alone, this test
  // would find none.
  const [sesion] = await taqueria.servidor.base.consultar<{ id: string }>(
    `update cash_register_sessions set status = 'closed', closed_at = now(), actual_cash = 0
     where user_id = $1 and status = 'open' returning id`,
    [taqueria.cuentas.otroCajero],
  )
  const clave = randomUUID()
  await llamar(
    'cobrar_cuenta',
    {
      p_order_ids: [order_id],
      p_pagos: [{ metodo: 'efectivo', monto: 100 }],
      p_session_id: sesion?.id,
      p_clave: clave,
      p_paid_at: paid_at,
    },
    'otroCajero',
  )
  const quien = { p_order_ids: [order_id], p_phone: '5544440001', p_name: 'Iris', p_club: true }
  // Once the till is closed, the same person can no longer link a customer just by naming the
  // order. The key of the charge shows that this belongs to a sale that was on its way, and then
  // the 5 for 100 are credited.
  await expect(llamar('caja_ligar_cliente', quien, 'otroCajero')).rejects.toThrow('tu caja')
  expect(await llamar('caja_ligar_cliente', { ...quien, p_clave: clave }, 'otroCajero')).toMatchObject({
    club_ganado: 5,
  })
})

describe('balance lasts as long as was said', () => {
  const ejecutar = (texto: string) => taqueria.servidor.base.ejecutar(texto)
  const consultar = <Fila>(texto: string, valores: unknown[]) =>
    taqueria.servidor.base.consultar<Fila>(texto, valores)
  const guardar = (cambios: object) => llamar('club_guardar_config', { p: cambios }, 'admin')
  const saldo = async (telefono: string) => Number((await buscar(telefono)).saldo)
  /** A member with so much, who was last seen so many days ago. */
  async function socia(telefono: string, monto: number, dias: number): Promise<string> {
    const [{ id } = { id: '' }] = await consultar<{ id: string }>(
      'insert into customers (company_id, name, phone) values ($1, $2, $2) returning id',
      [casa.empresa, telefono],
    )
    // Joining this way involves no purchase, so there is no welcome bonus and the balance is
    // exactly the gift that follows.
    await llamar('club_inscribir', { p_company: casa.empresa, p_customer: id, p_origen: 'admin' }, 'admin')
    await llamar('club_ajuste', { p_customer: id, p_monto: monto, p_motivo: 'Regalo' }, 'admin')
    // Comes last, as it moves back just the rows that exist by then.
    await pasan(id, dias)
    return id
  }
  // Lets days go by for one member by moving her own rows into the past. Calls add up, and neither
  // other members nor the rules notice.
  async function pasan(id: string, dias: number): Promise<void> {
    for (const tabla of ['club_miembros', 'club_movimientos']) {
      await consultar(
        `update ${tabla} set created_at = created_at - make_interval(days => $2) where customer_id = $1`,
        [id, dias],
      )
    }
  }

  /** A taco that a till without network has sold, and tells of now. */
  async function comprar(id: string, abierta: string, pedido: string, p_paid_at: string): Promise<string> {
    // The till must have been open when the order was made, so its opening is moved back first.
    // The shared session keeps that time afterwards.
    await consultar('update cash_register_sessions set opened_at = $2 where id = $1', [caja, abierta])
    const { order_id } = await llamar<{ order_id: string }>('crear_pedido_local', {
      p_branch_id: casa.centro,
      p_tipo: 'para_llevar',
      p_items: [{ product_id: casa.taco, quantity: 1 }],
      p_clave: randomUUID(),
      p_cliente: { id },
      p_creado_en: pedido,
      p_offline: true,
    })
    await llamar('cobrar_cuenta', {
      p_order_ids: [order_id],
      p_pagos: [{ metodo: 'efectivo', monto: 100 }],
      p_session_id: caja,
      p_clave: randomUUID(),
      p_paid_at,
    })
    return order_id
  }

  beforeAll(() =>
    ejecutar('update club_config set vigencia_dias = 90, pct_base = 5, dias_dobles = array[]::int[]'),
  )

  test('new rules count from their change on, and bring back nothing that had expired', async () => {
    await socia('5580000001', 100, 40)
    await socia('5580000002', 100, 92)
    await guardar({ vigencia_dias: 9 })
    await guardar({ vigencia_dias: 90 })
    // At 40 days the first balance is within the 90 and must survive the short spell with 9. The
    // second, at 92 days, had expired and stays at 0 although the rules changed twice since.
    expect([await saldo('5580000001'), await saldo('5580000002')]).toEqual([100, 0])

    await guardar({ activo: false })
    const ausente = await socia('5580000003', 100, 400)
    // While the club is switched off nothing expires, not even after 400 days. Switching it on
    // again must not wipe the balance out at once either; the period starts from there.
    expect(await saldo('5580000003')).toBe(100)
    await guardar({ activo: true })
    expect(await saldo('5580000003')).toBe(100)
    // Pretends that the club was switched on again 92 days ago. With the 90 days over since then,
    // the same balance is gone.
    await ejecutar(`update club_config set saldos_desde = now() - interval '92 days'`)
    await pasan(ausente, 1)
    expect(await saldo('5580000003')).toBe(0)
  })

  test('a purchase counts from when it was made, and also when its sale is deleted', async () => {
    const id = await socia('5580000004', 100, 92)
    expect(await saldo('5580000004')).toBe(0)
    const hace = (dias: number) => new Date(Date.now() - dias * 86_400_000).toISOString()
    // The member was last seen 92 days ago, so today her 100 are gone. The purchase was made 3
    // days ago, on day 89, when they were still valid. Counted from then, the balance lives on and
    // gains 5.
    const order_id = await comprar(id, hace(4), hace(3), hace(3))
    expect(await saldo('5580000004')).toBe(105)
    await llamar('eliminar_venta', { p_order_ids: [order_id], p_justificacion: 'Error' }, 'admin')
    // Deleting the sale takes back the 5 that it earned, but not the 100 that it kept alive.
    expect(await saldo('5580000004')).toBe(100)
  })

  test('a dinner of a double day earns double when it is paid after midnight', async () => {
    // Here m is the local midnight at the start of the day that it was an hour ago. The order lies
    // an hour before it and the payment 20 minutes after. Looking an hour back makes sure that the
    // payment is at least 40 minutes old and not in the future, even when the test runs right
    // after midnight.
    const [noche] = await consultar<Record<'abierta' | 'pedido' | 'pagada', Date>>(
      `select m - interval '5 hours' as abierta, m - interval '1 hour' as pedido, m + interval '20 minutes' as pagada
       from privado.zona($1, $2) z, lateral (select date_trunc('day', now() - interval '1 hour', z) as m) d`,
      [casa.empresa, casa.centro],
    )
    const {
      abierta = '',
      pedido = '',
      pagada = '',
    } = Object.fromEntries(
      Object.entries(noche ?? {}).map(([cual, hora]) => [cual, new Date(hora).toISOString()]),
    )
    // Makes the weekday of the order double, in the zone of the branch. The payment falls on the
    // next day, which is not, so the result shows which of the two times counts.
    await consultar(
      `update club_config set pct_dias = 10,
         dias_dobles = array[extract(isodow from $1::timestamptz at time zone privado.zona($2, $3))::int]`,
      [pedido, casa.empresa, casa.centro],
    )
    await comprar(await socia('5580000005', 1, 0), abierta, pedido, pagada)
    // The gift of 1 and 10 % of 100. By the day of the payment it would be 5 %, and 6.
    expect(await saldo('5580000005')).toBe(11)
    // Put back for the tests below, which share this configuration.
    await ejecutar('update club_config set pct_dias = 5, dias_dobles = array[]::int[]')
  })
})

test('a waiter does not earn on what his guests buy', async () => {
  await ligar([await vender(1)], '5500000001', true, 'Mesero')
  const { customer_id } = await buscar('5500000001')
  // Just the person who takes the order changes. The customer is the same and the charge is made
  // at the cashier's till each time, so a difference in balance comes from who served.
  const atender = async (quien: Persona) => {
    const { order_id } = await llamar<{ order_id: string }>(
      'crear_pedido_local',
      {
        p_branch_id: casa.centro,
        p_tipo: 'para_llevar',
        p_items: [{ product_id: casa.taco, quantity: 1 }],
        p_clave: randomUUID(),
        p_cliente: { id: customer_id },
      },
      quien,
    )
    await llamar('cobrar_cuenta', {
      p_order_ids: [order_id],
      p_pagos: [{ metodo: 'efectivo', monto: 100 }],
      p_session_id: caja,
      p_clave: randomUUID(),
    })
    return Number((await buscar('5500000001')).saldo)
  }
  const saldo = Number((await buscar('5500000001')).saldo)
  expect(await atender('mesero')).toBe(saldo)
  expect(await atender('cajero')).toBeGreaterThan(saldo)
})

test('managers hear of purchases and balance that a cashier turns into cash, and not of regulars', async () => {
  const { base } = taqueria.servidor
  // Reads the open notices about the club, oldest first, so that the expectations below can go by
  // position.
  const avisos = async () =>
    (
      await base.consultar<{ error: string }>(
        `select error from conflictos_sync where tipo = 'club' and resuelto_at is null order by created_at`,
      )
    ).map(({ error }) => error)
  const pagarConSaldo = async (telefono: string, p_club = 10) => {
    const { customer_id } = await buscar(telefono)
    const [permiso] = await base.consultar<{ id: string }>(
      'insert into privado.autorizaciones_del_club (customer_id, monto) values ($1, $2) returning id',
      [customer_id, p_club],
    )
    await vender(1, { p_club, p_club_autorizacion: permiso?.id })
  }
  // Without a minimum the small amounts below can be used. Notices that earlier tests have caused
  // are removed, as the lists are compared in full.
  await base.ejecutar('update club_config set minimo_uso = 0, vigencia_dias = 0; delete from conflictos_sync')

  // Of what a co-administrator gives by hand, in a branch where somebody reads it.
  const { customer_id: p_customer } = await buscar('5500000001')
  const [abierta] = await base.consultar(
    `insert into branches (company_id, name, slug) values ($1, 'Nueva', 'nueva') returning id as branch_id`,
    [casa.empresa],
  )
  // Changes role and branch together. With the usual branch closed, the notice about the
  // adjustment must go to the new one, which is still open.
  const cambiar = (rol: string, sigue: boolean) =>
    base.ejecutar(`update user_roles set role = '${rol}' where user_id = '${taqueria.cuentas.encargado}';
      update branches set is_active = ${sigue} where id = '${casa.centro}'`)
  await cambiar('co_admin', false)
  await llamar('club_ajuste', { p_customer, p_monto: 1, p_motivo: 'Disculpa' }, 'encargado')
  // Deleting returns the rows, so this checks that there was exactly one notice, in the right
  // branch, and leaves the table empty for the next part.
  expect(await base.consultar('delete from conflictos_sync returning branch_id')).toEqual([abierta])
  await cambiar('encargado', true)
  await base.ejecutar(`delete from branches where slug = 'nueva'`)

  // A guest who comes back another day, to the same cashier.
  const habitual = '5566660001'
  await ligar([await vender(5)], habitual, true, 'Rosa')
  // Takes the sale out of the till's session and puts it two days back, as a purchase from an
  // earlier visit. Paying with balance from it gives no reason for a notice.
  await base.ejecutar(`
    update orders set cash_session_id = null, paid_at = paid_at - interval '2 days'
    where customer_id = (select id from customers where name = 'Rosa')`)
  await pagarConSaldo(habitual)
  // Who has come for a coffee, too, pays with what she had before, and with all of it.
  await ligar([await vender(1)], habitual, true, 'Rosa')
  await pagarConSaldo(habitual, Number((await buscar(habitual)).saldo))
  expect(await avisos()).toEqual([])

  const propio = '5566660002'
  const ajena = await vender(5)
  // An hour between charge and link is what sets this sale apart from those above, which were
  // linked right after being charged and caused no notice.
  await base.consultar(`update orders set paid_at = paid_at - interval '1 hour' where id = $1`, [ajena])
  await ligar([ajena], propio, true, 'Yo')
  expect(await avisos()).toEqual([expect.stringMatching(/^Puso a nombre de Yo \(5566660002\) la venta/)])
  await pagarConSaldo(propio)
  await pagarConSaldo(propio)
  // Paying twice with this balance leads to one notice, not two; the first entry is the one about
  // the link.
  expect(await avisos()).toEqual([
    expect.any(String),
    expect.stringContaining('con $10.00 de saldo de Yo, que ganó con ventas de la misma caja'),
  ])
})

test('a number has one welcome, however many accounts say that it is theirs', async () => {
  const { base } = taqueria.servidor
  // Each call creates another customer and member with the same phone and a paid order of 400,
  // then lets the club credit it. Written directly, since linking by phone at the till would find
  // the existing customer.
  const comprar = async (): Promise<number | undefined> => {
    const [fila] = await base.consultar<{ id: string }>(
      `with cliente as (
         insert into customers (company_id, name, phone) values ($1, 'Ana', '5577776666') returning id
       ), socio as (
         insert into club_miembros (customer_id, company_id, codigo) select id, $1, id::text from cliente returning customer_id
       )
       insert into orders (branch_id, order_type, total, customer_id, status, paid_at)
       select $2, 'pickup', 400, customer_id, 'pagado', '2027-01-04T12:00:00Z' from socio returning id`,
      [casa.empresa, casa.centro],
    )
    const [abono] = await base.consultar<{ ganado: number }>(
      'select privado.club_abonar(array[$1::uuid])::float as ganado',
      [fila?.id],
    )
    return abono?.ganado
  }
  const ofrecido = async () => (await buscar('5577776666')).bono_bienvenida
  expect(await ofrecido()).toBe(50)
  // The array awaits one call after the other, so the first account takes the welcome: 20 + 50.
  // The second earns its 5 %, and the bonus is no longer offered for this number.
  expect([await comprar(), await comprar()]).toEqual([70, 20])
  expect(await ofrecido()).toBeNull()
})
