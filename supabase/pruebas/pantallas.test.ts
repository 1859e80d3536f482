/*
 * Runs the kitchen's database functions and two edge functions against one test restaurant,
 * playing people with different rights: cook, waiter, cashier, manager, administrator and a
 * neighbour from outside. Calls go through `taqueria.llamar` or a signed-in client where
 * permissions matter, and through plain SQL on `servidor.base` where a test needs to backdate rows
 * or set a state directly. The tests share that one database and run in order, so PINs, codes and
 * orders left by one are what the next finds: an area PIN changed to 1112 early on is expected
 * again later. From the middle on, most tests build their orders with `servir`, then finish, pay
 * or age them and read back what each side is told.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, describe, expect, onTestFinished, test } from 'vitest'
import { abrirTaqueria, casa, type Persona, type Taqueria } from './taqueria.ts'

/**
 * Renamed to `p_branch` so that it can be passed by shorthand as the argument of that name in the
 * calls below.
 */
const { centro: p_branch, empresa } = casa
const parrilla = randomUUID()
let taqueria: Taqueria
/** The screen of the branch's only area, before anybody has set a PIN for the expeditor. */
let primera: Estacion | null
// The order matters: `primera` has to enter with the area's PIN before the expeditor's PIN is
// saved, because the first test compares what the same station is before and after. The area's PIN
// is stored with a trailing space on purpose, and 1111 must open it all the same.
beforeAll(async () => {
  taqueria = await abrirTaqueria()
  await taqueria.servidor.base.ejecutar(`
    insert into work_areas (id, branch_id, name, pin_code) values ('${parrilla}', '${p_branch}', 'Parrilla', '1111 ');
    select cocina_guardar_codigo('${empresa}', '*', '246810')`)
  primera = await entrar('1111')
  await guardarPin('pin_code', '4444')
  await guardarPin('pin_expedidor', '5555')
})
afterAll(() => taqueria.cerrar())

interface Estacion {
  readonly modo: string
  readonly token: string
}
/**
 * Resolves to null for a PIN that opens nothing, and rejects when the caller has no permission or
 * has used up the tries.
 */
const entrar = (p_pin: string, quien: Persona = 'cocinero') =>
  taqueria.llamar<Estacion | null>(quien, 'kds_entrar', { p_branch, p_pin })
/**
 * Asks again by token what the station is now. Null means that the token no longer opens anything.
 */
const reanudar = (estacion: Estacion | null, quien: Persona = 'cocinero') =>
  taqueria.llamar(quien, 'kds_reanudar', { p_branch, p_token: estacion?.token })
const guardarPin = (p_campo: string, p_pin: string, quien: Persona = 'admin') =>
  taqueria.llamar(quien, 'kds_guardar_pin', { p_branch, p_campo, p_pin })
/**
 * A client signed in as this person, for reaching tables and edge functions under that person's
 * own rights instead of through `servidor.base`.
 */
const clienteDe = async (quien: Persona) =>
  taqueria.servidor.cliente(await taqueria.servidor.token(taqueria.cuentas[quien]))

describe('a station', () => {
  test('of the only area finishes dishes while nobody else can', async () => {
    // With no expeditor PIN set, the area's PIN gave the station the expeditor's mode. `beforeAll`
    // has set one since, so the same token now comes back as a plain area: the mode is worked out
    // on resuming and not fixed at sign-in.
    expect(primera).toMatchObject({ modo: 'expedidor', sin_expedidor: true })
    expect(await reanudar(primera)).toMatchObject({ modo: 'area', sin_expedidor: false })
  })

  test('is what its PIN says, and comes back by its token until it signs out or the PIN changes', async () => {
    // The area's PIN is typed with a leading space while the stored one has a trailing space, so
    // neither may count in the comparison.
    const [general, expedidor, area] = [await entrar('4444'), await entrar('5555'), await entrar(' 1111')]
    expect(general).toMatchObject({ modo: 'general', area_id: null })
    expect(expedidor).toMatchObject({ modo: 'expedidor' })
    expect(area).toMatchObject({ modo: 'area', area_id: parrilla, area_nombre: 'Parrilla' })
    expect(await reanudar(area)).toMatchObject({ modo: 'area', area_nombre: 'Parrilla' })
    // Joins every row of the table, with all its columns, into one text, so the token would be
    // found in whichever column it had been written.
    const [{ guardado }] = (await taqueria.servidor.base.consultar<{ guardado: string }>(
      'select string_agg(e::text, null) as guardado from privado.estaciones_cocina e',
    )) as [{ guardado: string }]
    expect(guardado).not.toContain(area?.token)

    await taqueria.llamar('cocinero', 'kds_salir', { p_token: general?.token })
    expect(await reanudar(general)).toBeNull()
    const admin = await clienteDe('admin')
    // Updates the table directly as the administrator, without `kds_guardar_pin`, so signing
    // stations out must also work for changes made that way.
    const cambiarArea = (cambio: object) => admin.from('work_areas').update(cambio).eq('id', parrilla)
    // Saving the area again with the PIN it already has must leave its stations signed in. A form
    // that sends all its fields would otherwise throw out the kitchen on a mere change of name.
    await cambiarArea({ name: 'Parrilla', pin_code: '1111 ' })
    expect(await reanudar(area)).not.toBeNull()
    // From here on the area's PIN is 1112 and the expeditor's 5556; the tests on PINs below count
    // on both.
    await cambiarArea({ pin_code: '1112' })
    await guardarPin('pin_expedidor', '5556')
    expect([await reanudar(area), await reanudar(expedidor)]).toEqual([null, null])
  })

  test('cannot be guessed, also with many tries at once, and strangers learn nothing', async () => {
    // Twenty different wrong PINs, 7000 to 7019, sent together. Exactly ten may be answered, so
    // the tries have to be counted correctly under concurrency: a count that is read first and
    // written later would let more through.
    const malos = Array.from({ length: 20 }, (_, i) => entrar(String(7000 + i), 'mesero'))
    const respuestas = await Promise.allSettled(malos)
    expect(respuestas.filter(({ status }) => status === 'fulfilled')).toHaveLength(10)
    // Once the tries are used up even the right PIN is refused to the waiter, while the cook still
    // gets in with it. One person's guessing must not lock the kitchen out.
    await expect(entrar('4444', 'mesero')).rejects.toThrow('Demasiados intentos con el PIN')
    expect(await entrar('4444')).toMatchObject({ modo: 'general' })
    await expect(entrar('4444', 'vecino')).rejects.toThrow('No tienes permiso')
  })
})

describe('PINs', () => {
  test('each open one thing, also when two are given out at once', async () => {
    // 1112 belongs to the area and 5556 to the expeditor, so neither can open the whole kitchen
    // too. Saving 4444, which this field already holds, is no clash with itself.
    await expect(guardarPin('pin_code', '1112')).rejects.toThrow('ya se usa')
    await expect(guardarPin('pin_code', '5556')).rejects.toThrow('ya se usa')
    await guardarPin('pin_code', '4444')
    // One digit too short, one too long, and one of the right length with a letter in it.
    for (const malo of ['123', '1234567', '12a4']) {
      await expect(guardarPin('pin_code', malo)).rejects.toThrow('de 4 a 6 números')
    }
    const admin = await clienteDe('admin')
    // Inserts straight into the table, so the clash has to be caught there as well as in
    // `kds_guardar_pin`. The client hands back a failure in `error` and does not throw.
    const agregar = (pin_code: string) =>
      admin.from('work_areas').insert({ branch_id: p_branch, name: 'Barra', pin_code })
    expect((await agregar('4444')).error?.message).toContain('ya abre toda la cocina')
    // `throwOnError` turns a refused insert into a rejection, which `allSettled` can then report
    // like that of the other call.
    const [area, general] = await Promise.allSettled([
      agregar('7777').throwOnError(),
      guardarPin('pin_code', '7777'),
    ])
    // Either may win the race, hence the sorting. What counts is that one fails: two successes
    // would leave 7777 opening both an area and the whole kitchen.
    expect([area.status, general.status].sort()).toEqual(['fulfilled', 'rejected'])
  })

  test('of areas are told to the administration alone', async () => {
    const leer = (quien: Persona) => taqueria.llamar<object>(quien, 'kds_pines_admin', { p_branch })
    // `arrayContaining`, because the race above may or may not have added a second area.
    expect(await leer('admin')).toMatchObject({
      areas: expect.arrayContaining([{ id: parrilla, pin_code: '1112' }]),
    })
    await expect(leer('mesero')).rejects.toThrow('No tienes permiso')
    await expect(leer('vecino')).rejects.toThrow('No tienes permiso')
    await expect(guardarPin('pin_code', '8888', 'cocinero')).rejects.toThrow('No tienes permiso')
    // 42501 is PostgreSQL's code for insufficient privilege. Not even the administrator can select
    // the column from the table; the PINs are read through `kds_pines_admin`.
    expect((await (await clienteDe('admin')).from('work_areas').select('pin_code')).error?.code).toBe('42501')
  })
})

describe('a tablet', () => {
  // Signs a tablet in without any user. `datos` is spread last, so a test can replace the company
  // or the code. On failure the HTTP status is merged with the fields of the error's body, so both
  // can be matched in one object.
  const conectar = async (datos: object) => {
    const { data, error } = await taqueria.servidor.cliente().functions.invoke('kitchen-auth', {
      body: { company: empresa, branch: p_branch, codigo: '246810', ...datos },
    })
    return error ? { status: error.context.status, ...(await error.context.json()) } : data
  }
  // Gives back the whole response and not just the rows, since the tests must tell an empty list
  // from a refusal.
  const pedidosDe = async (token: string) => taqueria.servidor.cliente(token).from('orders').select('id')

  test('signs in with the code, works as a cook, and is out when the code changes', async () => {
    // The one order that the tablet tests count on: each `toHaveLength(1)` in this group means
    // this order. Another order created before or between them would break those counts.
    await taqueria.llamar('cajero', 'crear_pedido_local', {
      p_branch_id: p_branch,
      p_tipo: 'para_llevar',
      p_items: [{ product_id: casa.taco, quantity: 1 }],
      p_clave: randomUUID(),
    })
    const tabletas = [await conectar({}), await conectar({})]
    for (const { access_token } of tabletas) expect((await pedidosDe(access_token)).data).toHaveLength(1)

    const codigo = '13579'
    // Leaving `code` out and sending null differ: without it the save is refused for its length,
    // while null removes the branch's own code.
    const guardar = async (quien: Persona, branch_id: string, code?: string | null) => {
      const body = { action: 'kitchen_code', branch_id, code }
      const { data, error } = await (await clienteDe(quien)).functions.invoke('integrations-save', { body })
      return error ? error.context.json() : data
    }
    // The manager cannot set the code for all branches, and the neighbour is told that the branch
    // does not exist, not that it is somebody else's.
    expect(await guardar('encargado', '*', codigo)).toEqual({ error: 'No tienes permiso para esto' })
    expect(await guardar('vecino', p_branch, codigo)).toEqual({ error: 'Esa sucursal no existe' })
    expect(await guardar('admin', '*')).toEqual({ error: 'El código debe tener de 4 a 12 números' })
    // The three refused saves must have left the tablets signed in.
    expect((await pedidosDe(tabletas[0].access_token)).data).toHaveLength(1)
    // The branch first gets a code of its own, then the company's is changed, then the branch's is
    // removed so that the company's 13579 applies. The hints name which codes exist, never the
    // codes themselves.
    await guardar('admin', p_branch, '8642')
    expect((await guardar('admin', '*', codigo)).integration.secret_hint).toEqual({
      codes: { keys: ['*', p_branch] },
    })
    expect((await guardar('admin', p_branch, null)).integration.secret_hint).toEqual({
      codes: { keys: ['*'] },
    })
    // An empty list would tell the kitchen that everything was cancelled.
    expect(await pedidosDe(tabletas[0].access_token)).toMatchObject({ data: null, status: 401 })
    // `conectar` still sends the old 246810 unless told otherwise.
    expect(await conectar({})).toMatchObject({ status: 401, code: 'codigo_invalido' })
    expect((await pedidosDe((await conectar({ codigo })).access_token)).data).toHaveLength(1)
  })

  test('that was carried off neither signs the others out nor takes their account', async () => {
    // Both tablets use the same code, yet each must get an account of its own. The rest of the
    // test follows from that.
    const [robada, otra] = [await conectar({ codigo: '13579' }), await conectar({ codigo: '13579' })]
    const ladron = taqueria.servidor.cliente()
    await ladron.auth.setSession(robada)
    // The password change goes through, and so does the global sign-out after it. Both must reach
    // no further than the account of the tablet that was taken, so the other one still reads its
    // order.
    const { data, error } = await ladron.auth.updateUser({ password: 'ahora es mía' })
    expect(error).toBeNull()
    await ladron.auth.signOut({ scope: 'global' })
    expect((await pedidosDe(robada.access_token)).status).toBe(401)
    expect((await pedidosDe(otra.access_token)).data).toHaveLength(1)
    const { data: deOtra } = await taqueria.servidor.cliente().auth.setSession(otra)
    // Compares the accounts themselves: were they one, the new password would apply to both
    // tablets.
    expect(deOtra.user?.id).not.toBe(data.user?.id)
  })

  test('without the code gets few tries, and none for another restaurant', async () => {
    expect(await conectar({ company: randomUUID() })).toMatchObject({
      status: 403,
      code: 'sucursal_invalida',
    })
    expect(await conectar({ codigo: null })).toMatchObject({ status: 401, code: 'codigo_invalido' })
    // Fourteen wrong codes at once, 1000 to 1013, of which exactly twelve are answered as wrong.
    // After that the right code gets 429 too, so the limit is checked before the code can help.
    const intentos = await Promise.all(
      Array.from({ length: 14 }, (_, i) => conectar({ codigo: `${1000 + i}` })),
    )
    expect(intentos.filter(({ status }) => status === 401)).toHaveLength(12)
    expect(await conectar({ codigo: '13579' })).toMatchObject({ status: 429 })
  })

  test('comes in though strangers have tried short codes all day, and at once with a new one', async () => {
    const { base } = taqueria.servidor
    // Calls the check directly in the database because it takes the caller's address as an
    // argument, which lets one test play many addresses.
    const probar = async (codigo: string, direccion: string) =>
      (
        await base.consultar<{ abre: string }>(
          `select cocina_probar_codigo($1, $2, $3, $4) ->> 'abre' as abre`,
          [empresa, p_branch, codigo, direccion],
        )
      )[0]?.abre
    const guardar = (codigo: string) =>
      base.consultar('select cocina_guardar_codigo($1, $2, $3)', [empresa, p_branch, codigo])
    await guardar('246810')
    // Ten wrong codes from each of four addresses, forty in all. This `casa` is just an address
    // and hides the imported one inside the loop.
    for (const casa of ['a', 'b', 'c', 'd']) {
      for (let i = 0; i < 10; i++) await probar(`${1000 + i}`, casa)
    }
    // A fresh address with a wrong code is put off with `manana`, so the tries are added up across
    // addresses. The right six-digit code still opens from another fresh address.
    expect([await probar('1999', 'e'), await probar('246810', 'f')]).toEqual(['manana', 'si'])
    // Saving a new code must open the door again at once, even with one of four digits.
    await guardar('8642')
    expect(await probar('8642', 'g')).toBe('si')
  })
})

/** An order of one round, paid when and if this says so, and crossed off by the kitchen at these minutes after it. */
async function servir(
  platillos: readonly string[],
  { tipo = 'para_llevar', haceMinutos = 0 }: { tipo?: string; haceMinutos?: number } = {},
) {
  // The ids are made here and not by the database, so that `lineas[i]` is known to be the line of
  // `platillos[i]` and a test can cross off one particular dish.
  const [ronda, ...lineas] = [randomUUID(), ...platillos.map(() => randomUUID())]
  const { order_id } = await taqueria.llamar<{ order_id: string }>('cajero', 'crear_pedido_local', {
    p_branch_id: p_branch,
    p_tipo: tipo,
    p_items: platillos.map((product_id, i) => ({
      id: lineas[i],
      product_id,
      quantity: 1,
      protein_id: product_id === casa.torta ? casa.pierna : null,
    })),
    p_batch_id: ronda,
    p_clave: randomUUID(),
  })
  const { base } = taqueria.servidor
  // `que` is put into the query as SQL, with the order as `o`, so it can be a column as well as a
  // function call on the order.
  const leer = async (que: string) =>
    (
      await base.consultar<{ valor: unknown }>(`select ${que} as valor from orders o where o.id = $1`, [
        order_id,
      ])
    )[0]?.valor
  // Moves the order and its lines back together in one statement. PostgreSQL carries out the
  // update inside `with` although nothing reads from it.
  if (haceMinutos > 0) {
    await base.consultar(
      `with p as (update orders set created_at = now() - make_interval(mins => $2) where id = $1)
       update order_items set created_at = now() - make_interval(mins => $2) where order_id = $1`,
      [order_id, haceMinutos],
    )
  }
  return {
    id: order_id,
    ronda,
    lineas,
    leer,
    estado: () => leer('status'),
    /** What whoever ordered reads. */
    paraCliente: () => leer("pedido_por_liga(o.company_id, o.public_token) ->> 'status'"),
    // Writes the payment straight into the order, which allows a payment time in the past. Without
    // an argument it is paid now.
    pagar: (haceMinutosPago = 0) =>
      base.consultar(
        `update orders set status = 'pagado', paid_at = now() - make_interval(mins => $2) where id = $1`,
        [order_id, haceMinutosPago],
      ),
  }
}

test('an order is ready once the kitchen has finished all of it, and not while something is taken up again', async () => {
  const [cocinero, expedidor, ajeno] = [
    await clienteDe('cocinero'),
    await clienteDe('encargado'),
    await clienteDe('vecino'),
  ]
  const { taco, agua, torta } = casa
  const { id: p_order, ronda, lineas, estado } = await servir([taco, agua, torta])
  // Crossing off a dish that is already crossed off changes nothing and is no error, thanks to
  // `ignoreDuplicates`.
  const tachar = (quien: typeof cocinero, ...cuales: (string | undefined)[]) =>
    quien.from('kitchen_crossed_items').upsert(
      cuales.map((order_item_id) => ({ order_item_id, branch_id: p_branch })),
      { onConflict: 'order_item_id', ignoreDuplicates: true },
    )
  const marcar = (quien: Persona) => taqueria.llamar(quien, 'kds_marcar_preparando', { p_order })
  // The neighbour's call does not fail, it just has no effect: the order is still `pendiente`
  // below.
  await marcar('vecino')
  expect((await tachar(ajeno, ...lineas)).error).not.toBeNull()
  expect(await estado()).toBe('pendiente')
  // Two people take up the order at the same moment, and neither call may fail.
  await Promise.all([marcar('cocinero'), marcar('mesero')])
  await tachar(cocinero, lineas[0])
  expect(await estado()).toBe('preparando')
  // Two stations finish the last two dishes at once.
  await Promise.all([tachar(cocinero, lineas[1]), tachar(expedidor, lineas[2])])
  expect(await estado()).toBe('preparado')
  // A late tap on a screen must not take a finished order back to `preparando`.
  await marcar('cocinero')
  expect(await estado()).toBe('preparado')

  // Taking back one cross reopens the order. Deleting that very line then leaves two dishes, both
  // crossed off, so the order is ready without anybody touching a screen.
  await cocinero.from('kitchen_crossed_items').delete().eq('order_item_id', lineas[1]).throwOnError()
  expect(await estado()).toBe('preparando')
  // The guests do not want it any more.
  await taqueria.servidor.base.consultar('delete from order_items where id = $1', [lineas[1]])
  expect(await estado()).toBe('preparado')

  await cocinero.from('kitchen_crossed_items').delete().in('order_item_id', lineas).throwOnError()
  expect(await estado()).toBe('preparando')
  // No line is crossed off any more, yet finishing the round as a whole is enough.
  await cocinero
    .from('kitchen_completed_batches')
    .insert({ batch_id: ronda, branch_id: p_branch })
    .throwOnError()
  expect(await estado()).toBe('preparado')
})

test('who carries the food hears of every round, paid or not, and nobody waits for a beer that no kitchen makes', async () => {
  const { base } = taqueria.servidor
  const desde = new Date(Date.now() - 60_000).toISOString()
  await base.consultar('update products set no_va_a_cocina = true where id = $1', [casa.agua])
  // The product is shared with later tests, where water does go to the kitchen, so it is put back
  // even if this test fails.
  onTestFinished(async () => {
    await base.consultar('update products set no_va_a_cocina = false where id = $1', [casa.agua])
  })
  const { id, ronda, estado, pagar } = await servir([casa.taco])
  // Adds another round to the same order and returns its id, which is how the lists below are
  // compared.
  const agregar = async (product_id: string) => {
    const p_batch_id = randomUUID()
    const p_items = [{ product_id, quantity: 1, protein_id: product_id === casa.torta ? casa.pierna : null }]
    await taqueria.llamar('mesero', 'crear_pedido_local', {
      ...{ p_branch_id: p_branch, p_tipo: 'para_llevar', p_order_id: id, p_items, p_batch_id },
      p_clave: randomUUID(),
    })
    return p_batch_id
  }
  const asado = await agregar(casa.torta)
  const terminar = (batch_id: string | undefined) =>
    base.consultar('insert into kitchen_completed_batches (batch_id, branch_id) values ($1, $2)', [
      batch_id,
      p_branch,
    ])
  // The list is for the whole branch and may hold rounds finished by earlier tests within the last
  // minute, so it is cut down to the two of this one.
  const listas = async () => {
    const leidas = await taqueria.llamar('mesero', 'rondas_listas', { p_branch, p_desde: desde })
    return (leidas as { ronda: string }[])
      .map((una) => una.ronda)
      .filter((una) => una === ronda || una === asado)
  }
  const terminados = () => taqueria.llamar('mesero', 'terminados_en_cocina', { p_pedidos: [id] })
  await terminar(ronda)
  // With one of two rounds done, that round can already be carried out, but the order as a whole
  // is not finished.
  expect([await listas(), await terminados()]).toEqual([[ronda], []])
  await terminar(asado)
  // The water comes as a third round that nobody will finish. The order must be ready nonetheless,
  // since no kitchen makes it.
  await agregar(casa.agua)
  expect([await estado(), await terminados()]).toEqual(['preparado', [id]])
  // A paid takeaway order drops off the list. The same order marked as not takeaway comes back,
  // paid as it is, because the food still has to be carried to somebody.
  await pagar()
  expect(await listas()).toEqual([])
  await base.consultar('update orders set is_takeaway = false where id = $1', [id])
  expect(await listas()).toEqual([ronda, asado])
})

test('the owner learns of an order from outside that no screen has shown', async () => {
  const { base } = taqueria.servidor
  const { id } = await servir([casa.torta], { haceMinutos: 10 })
  const sinVer = () => taqueria.llamar<unknown[]>('admin', 'pedidos_sin_ver', { p_branch })
  await base.consultar("update orders set source = 'web', status = 'pendiente' where id = $1", [id])
  // A new restaurant's first one comes before anybody has opened the drawer.
  await base.ejecutar(
    `delete from kitchen_completed_batches; update cash_register_sessions set status = 'closed'`,
  )
  expect(await sinVer()).toHaveLength(1)
  // With a drawer open but no round ever finished, the order is not reported.
  await base.consultar(
    'insert into cash_register_sessions (branch_id, user_id, opening_balance) values ($1, $2, 0)',
    [p_branch, taqueria.cuentas.cajero],
  )
  expect(await sinVer()).toEqual([])
  // Any finished round in the branch will do, hence the random id. It shows that this kitchen uses
  // its screens, and the waiting order is reported again until someone takes it up.
  await base.consultar('insert into kitchen_completed_batches (batch_id, branch_id) values ($1, $2)', [
    randomUUID(),
    p_branch,
  ])
  expect(await sinVer()).toHaveLength(1)
  await taqueria.llamar('cocinero', 'kds_marcar_preparando', { p_order: id })
  expect(await sinVer()).toEqual([])
})

test('the kitchen keeps what was charged until it has cooked it, and takes it up again', async () => {
  const cocinero = await clienteDe('cocinero')
  const verPedidos = async () => {
    const { data } = await cocinero
      .rpc('pedidos_de_cocina', { p_branch })
      .select('id, order_items(id)')
      .throwOnError()
    return new Set((data as { id: string }[]).map(({ id }) => id))
  }
  const terminar = ({ ronda: batch_id }: { ronda: string | undefined }) =>
    cocinero.from('kitchen_completed_batches').insert({ batch_id, branch_id: p_branch }).throwOnError()
  // Five orders that differ in one respect each: from five hours ago, from more than a day ago,
  // finished, finished but added to later, and received late.
  const [deLaManana, deAyer, terminado, conCafe, sinInternet] = [
    await servir([casa.torta], { haceMinutos: 5 * 60 }),
    await servir([casa.torta], { haceMinutos: 25 * 60 }),
    await servir([casa.torta], { haceMinutos: 5 * 60 }),
    await servir([casa.torta], { haceMinutos: 4 * 60 }),
    await servir([casa.torta], { haceMinutos: 5 * 60 }),
  ]
  // It was cooked from the till's paper, hours before the network came back.
  await taqueria.servidor.base.consultar('update order_items set recibido_en = now() where order_id = $1', [
    sinInternet.id,
  ])
  await terminar(terminado)
  await terminar(conCafe)
  // A new round on an order whose first one is finished, so there is something left to make.
  await taqueria.llamar('cajero', 'crear_pedido_local', {
    p_branch_id: p_branch,
    p_tipo: 'para_llevar',
    p_order_id: conCafe.id,
    p_items: [{ product_id: casa.agua, quantity: 1 }],
    p_clave: randomUUID(),
  })
  const todos = [deLaManana, deAyer, terminado, conCafe, sinInternet]
  // All five are paid, so payment cannot be what tells them apart. The unfinished one from five
  // hours ago and the one with the added drink stay on the screen; the other three are gone.
  for (const pedido of todos) await pedido.pagar()
  const vistos = await verPedidos()
  expect(todos.map(({ id }) => vistos.has(id))).toEqual([true, false, false, true, false])
  await expect(taqueria.llamar('vecino', 'pedidos_de_cocina', { p_branch })).rejects.toThrow()

  // Where nobody says what is finished, nothing would ever leave the screens.
  await taqueria.servidor.base.ejecutar('delete from kitchen_completed_batches')
  expect((await verPedidos()).has(deLaManana.id)).toBe(false)
})

test('who has paid is told that his food is ready when it is, and that he has it when he does', async () => {
  const { base } = taqueria.servidor
  const terminar = (pedido: { ronda: string | undefined }, haceMinutos = 0) =>
    base.consultar(
      'insert into kitchen_completed_batches (batch_id, branch_id, completed_at) values ($1, $2, now() - make_interval(mins => $3))',
      [pedido.ronda, p_branch, haceMinutos],
    )
  const [antes, despues, aDomicilio, viejo] = [
    await servir([casa.taco]),
    await servir([casa.taco]),
    await servir([casa.taco], { tipo: 'domicilio' }),
    await servir([casa.taco]),
  ]
  // `antes` and `aDomicilio` paid ten minutes ago and `viejo` two hundred, while `despues` has not
  // paid yet. The finishing times below are set against these.
  await antes.pagar(10)
  await aDomicilio.pagar(10)
  await viejo.pagar(200)
  // A kitchen that never says what is ready: who pays at the counter takes it along.
  await base.ejecutar('delete from kitchen_completed_batches')
  expect([await antes.paraCliente(), await aDomicilio.paraCliente()]).toEqual(['pagado', 'preparando'])

  // Finished five minutes ago and still unpaid, so it is ready. Paying now, after the food was
  // done, means the guest has it: `pagado`.
  await terminar(despues, 5)
  expect(await despues.paraCliente()).toBe('preparado')
  await despues.pagar()
  expect(await despues.paraCliente()).toBe('pagado')
  // That one finished round changes what `antes` reads from `pagado` to `preparando`, as this
  // kitchen now does say what is ready. `viejo`, paid two hundred minutes ago, stays as it was.
  expect([await antes.paraCliente(), await viejo.paraCliente()]).toEqual(['preparando', 'pagado'])
  // Here payment came first, ten minutes ago, and the food is finished now, so both read
  // `preparado`. The delivery reads `pagado` once its driver has delivered it.
  await terminar(antes)
  await terminar(aDomicilio)
  expect([await antes.paraCliente(), await aDomicilio.paraCliente()]).toEqual(['preparado', 'preparado'])
  await base.consultar(
    `insert into delivery_assignments (company_id, order_id, branch_id, driver_id, status) values ($1, $2, $3, $4, 'delivered')`,
    [empresa, aDomicilio.id, p_branch, taqueria.cuentas.mesero],
  )
  expect(await aDomicilio.paraCliente()).toBe('pagado')
})

test('a guest reads what is left to pay at the door: nothing of a transfer, but cash, which the till books as the driver leaves', async () => {
  const pedido = await servir([casa.taco], { tipo: 'domicilio' })
  const { base } = taqueria.servidor
  const total = Number(await pedido.leer('o.total'))
  const porPagar = async () =>
    Number(await pedido.leer("pedido_por_liga(o.company_id, o.public_token) -> 'por_pagar'"))
  expect(await porPagar()).toBe(total)
  // The two payments add up to the total, so the order is fully paid on the books. The ten in cash
  // are still to be handed over at the door, and turning both payments into card ones brings that
  // to 0.
  await base.consultar(
    `insert into order_payments (order_id, metodo, monto) values ($1, 'transferencia', $2), ($1, 'efectivo', 10)`,
    [pedido.id, total - 10],
  )
  await pedido.pagar()
  expect(await porPagar()).toBe(10)
  await base.consultar(`update order_payments set metodo = 'tarjeta' where order_id = $1`, [pedido.id])
  expect(await porPagar()).toBe(0)
})

test('guests are promised what dishes take, not what the bar’s own rounds do', async () => {
  const { base } = taqueria.servidor
  // Rounds finished in earlier tests would otherwise count towards the waiting time.
  await base.ejecutar('truncate kitchen_crossed_items, kitchen_completed_batches')
  // Five rounds take 19 minutes and two take 1. The short ones also get a finished-round record,
  // which the others lack. A plain average of all seven would be 97 / 7, about 14 minutes, whereas
  // the 19 of the dishes alone comes out as 20.
  for (const haceMinutos of [19, 19, 19, 19, 19, 1, 1]) {
    const { ronda } = await servir([casa.taco], { haceMinutos })
    await base.consultar(
      `with t as (insert into kitchen_crossed_items select id, branch_id from order_items where batch_id = $1)
       insert into kitchen_completed_batches (batch_id, branch_id) select $1, $2 where $3 = 1`,
      [ronda, p_branch, haceMinutos],
    )
  }
  expect(
    await base.consultar(`select privado.minutos_de_espera($1, 'pickup') as minutos`, [p_branch]),
  ).toEqual([{ minutos: 20 }])
})

test('the day of a kitchen: what it finished, how fast, and what is still on the fire', async () => {
  const { base } = taqueria.servidor
  // The rows inserted next are at 13:15 with offset -06, which this time zone turns into hour 13.
  // Order, line and round share one id, so the crosses can be inserted from `orders` alone; that
  // id ends in the order's number, which therefore must stay a single digit.
  await base.ejecutar(`
    update branches set timezone = 'America/Mexico_City' where id = '${p_branch}';
    update products set work_area_id = '${parrilla}' where id = '${casa.taco}';
    update kitchen_settings set minutos_rojo = 15`)
  // Nine rounds a quarter past one, of which each took as many minutes as its number times two and the last is open. Their
  // day is over: nothing that was ordered here today counts.
  await base.ejecutar(`
    insert into orders (id, branch_id, order_type, total, created_at, status, order_number)
    select ('00000000-0000-4000-9000-00000000000' || n)::uuid, '${p_branch}', 'pickup', 100, '2026-03-04 13:15-06',
      'preparando', n from generate_series(1, 9) n;
    insert into order_items (id, order_id, branch_id, batch_id, product_id, product_name, quantity, unit_price, subtotal, created_at)
    select id, id, branch_id, id, '${casa.taco}', 'Taco', 2, 50, 100, created_at from orders where created_at = '2026-03-04 13:15-06';
    insert into kitchen_crossed_items select o.id, branch_id, o.created_at + order_number::int * interval '2 minutes'
    from orders o where created_at = '2026-03-04 13:15-06' and order_number <> '9'`)
  const panel = (quien: Persona) =>
    taqueria.llamar(quien, 'cocina_panel', { p_branch, p_fecha: '2026-03-04' })
  // Rounds 1 to 8 took 2, 4 and so on up to 16 minutes: 72 / 8 gives the average of 9. Seven are
  // within the limit of 15, and number 8 with its 16 is the late one. Nine rounds of two tacos
  // make 18 dishes, and the open round has 2 of them pending.
  expect(await panel('admin')).toMatchObject({
    minutos_rojo: 15,
    comandas: 9,
    terminadas: 8,
    en_curso: 1,
    a_tiempo: 7,
    promedio_min: 9,
    por_hora: [{ hora: 13, comandas: 9, promedio_min: 9 }],
    areas: [{ nombre: 'Parrilla', platillos: 18, promedio_min: 9 }],
    tardadas: [{ folio: '8', minutos: 16 }],
    abiertas: [{ folio: '9', pendientes: 2 }],
  })
  await expect(panel('cocinero')).rejects.toThrow('No tienes permiso')

  // Somewhere it is just past midnight.
  const hora = new Date().getUTCHours()
  // The offset that makes the local hour 0 at any time of day: at 20 UTC it is 24 - 20 = 4, at 9
  // UTC it is -9. The `Etc/GMT` names have their sign reversed, so four hours ahead of UTC is
  // `Etc/GMT-4`.
  const desfase = hora > 12 ? 24 - hora : -hora
  await base.ejecutar(`
    update branches set timezone = 'Etc/GMT${desfase > 0 ? '-' : '+'}${Math.abs(desfase)}' where id = '${p_branch}';
    update order_items set created_at = now() - interval '70 minutes' where order_id = '00000000-0000-4000-9000-000000000009'`)
  // Shifting the clock by the offset makes the UTC date of the result the local date of the
  // branch.
  const p_fecha = new Date(Date.now() + desfase * 3_600_000).toISOString().slice(0, 10)
  const hoy = (await taqueria.llamar('admin', 'cocina_panel', { p_branch, p_fecha })) as {
    abiertas: { folio: string }[]
    por_hora: { hora: number }[]
  }
  // Ordered 70 minutes ago, which is yesterday by the local clock. A round still open has to show
  // today regardless, but its hour, 22 or 23, must not appear among today's.
  expect(hoy.abiertas).toContainEqual(expect.objectContaining({ folio: '9', pendientes: 2 }))
  expect(hoy.por_hora.filter(({ hora }) => hora > 12)).toEqual([])
  // Where no kitchen makes it, nobody crosses it off.
  await base.ejecutar('update products set no_va_a_cocina = true, work_area_id = null')
  expect(await taqueria.llamar('admin', 'cocina_panel', { p_branch, p_fecha })).toMatchObject({
    abiertas: [],
  })
})
