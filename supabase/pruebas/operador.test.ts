/*
 * Checks the platform console's database functions, and nombrarOperador, against one test server
 * with demo data. Calls go through llamar with an account's token, as the console's would, while
 * consultar and servidor.base go straight to the database to prepare a state or compare with it.
 * The tests run in order on the same data, so several put back what they changed: the currency,
 * the roles and the ban that later tests rely on. The last one empties the list of operators and
 * the audit, and has to stay last.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { nombrarOperador } from '../../server/nombrarOperador.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../server/pruebas/servidor.ts'

/**
 * Accounts and companies the demo data holds under fixed ids. Only valeria can open the console
 * when the tests begin; admin, cajero and cliente are ordinary accounts.
 */
const valeria = '00000000-0000-4000-8000-000000000101'
const admin = '10000000-0000-4000-8000-000000000101'
const cajero = '10000000-0000-4000-8000-000000000104'
const cliente = '10000000-0000-4000-8000-000000000201'
const demo = '10000000-0000-4000-8000-000000000000'
const otro = '20000000-0000-4000-8000-000000000000'

let servidor: ServidorDePrueba
beforeAll(async () => {
  servidor = await abrirServidorDePrueba('supabase', { demo: true })
})
afterAll(() => servidor.cerrar())

/** Calls a function as an account; null is a visitor. A refusal is thrown. */
async function llamar<T>(quien: string | null, funcion: string, argumentos: object = {}): Promise<T> {
  // Without a token the client calls as a visitor, which the database refuses in another way than
  // an account without permission.
  const { data, error } = await servidor
    .cliente(quien ? await servidor.token(quien) : undefined)
    .rpc(funcion, argumentos)
  // Copies the database's fields onto a real Error, so that a test can match the message with
  // toThrow or the code with toMatchObject.
  if (error) throw Object.assign(new Error(error.message), error)
  return data
}
/**
 * The query has to name its single column valor, since that is what is unpacked from each row.
 */
const consultar = async <T>(texto: string, ...valores: unknown[]) =>
  (await servidor.base.consultar<{ valor: T }>(texto, valores)).map(({ valor }) => valor)

interface Entrada {
  readonly action: string
  readonly target: string
  readonly company_id: string | null
  readonly details: object
  readonly actor_email: string | null
}
/**
 * Relies on the audit being given newest first: with a limit of 1 the entry is the one just
 * written.
 */
const ultimaEntrada = async () =>
  (await llamar<Entrada[]>(valeria, 'plataforma_auditoria', { p_limit: 1 }))[0]

const buscar = (filtros: object) =>
  llamar<{ total: number; rows: { slug: string; dueno_email: string | null; pedidos_30d: number }[] }>(
    valeria,
    'plataforma_empresas',
    filtros,
  )
const slugs = async (filtros: object) => (await buscar(filtros)).rows.map(({ slug }) => slug)

test('nobody but the platform’s people is told anything', async () => {
  const lecturas: Record<string, object> = {
    plataforma_resumen: {},
    plataforma_empresas: {},
    plataforma_empresa: { p_company: demo },
    plataforma_admins: {},
    plataforma_auditoria: { p_limit: 9 },
  }
  for (const [funcion, argumentos] of Object.entries(lecturas)) {
    // The operator's call comes first, to show that the arguments are good and that the refusals
    // below are about who asks. The second argument of expect names the function when it fails.
    await expect(llamar(valeria, funcion, argumentos), funcion).resolves.toBeTruthy()
    for (const quien of [admin, cliente]) {
      await expect(llamar(quien, funcion, argumentos), funcion).rejects.toMatchObject({
        message: 'No tienes permiso para esto',
      })
    }
    // A visitor is stopped by PostgreSQL's own code for insufficient privilege, before the
    // function can give its message.
    await expect(llamar(null, funcion, argumentos), funcion).rejects.toMatchObject({ code: '42501' })
  }
})

test('the figures follow every order, before and after they are added up', async () => {
  const comparar = async () => {
    // Adds the stored figures to the live orders taken as negatives, so that a row is left only
    // where the two differ. A day stored as 3 orders and 250 sold, with three such orders in the
    // table, comes to 0 and 0 and is dropped. Orders not yet paid count as orders but bring no
    // sale, cancelled ones count for nothing, and the day is the one in Mexico City.
    const diferencias = await servidor.base.consultar(`
      select branch_id, dia, sum(pedidos) as pedidos, sum(venta) as venta from (
        select branch_id, dia, pedidos, venta from privado.ventas_por_dia
        union all
        select branch_id, (created_at at time zone 'America/Mexico_City')::date, -1,
          case when status = 'pagado' then discount_amount - total else 0 end
        from orders where status <> 'cancelado') c
      group by 1, 2 having sum(pedidos) <> 0 or sum(venta) <> 0`)
    expect(diferencias).toEqual([])
  }
  await comparar()
  // Compared on both sides of this call, because ventas_por_dia has to be right while changes
  // still wait in ventas_por_sumar and also once they are added up.
  await servidor.base.consultar('select privado.sumar_ventas_diarias()')
  expect(await consultar('select count(*)::int as valor from privado.ventas_por_sumar')).toEqual([0])
  await comparar()

  // Evaluated anew in each statement, so orders cancelled by one change are no longer picked by
  // the next. Sorting by id makes the choice repeatable.
  const pagados = `select id from orders where company_id = '${demo}' and status = 'pagado' order by id`
  // Each change has to move the figures in its own way: another amount, an order that stops
  // counting, one that leaves a day for the day before, a deletion, and a note that must move
  // nothing. At the highest price 101 orders come to 1,009,999,999,998.99, so a day's sum needs
  // more room than a single total.
  for (const cambio of [
    `update orders set total = total + 10, discount_amount = 3 where id in (${pagados} limit 5)`,
    `update orders set status = 'cancelado' where id in (${pagados} limit 2)`,
    `update orders set created_at = created_at - interval '1 day' where id in (${pagados} limit 2)`,
    // The dearest that somebody can sell.
    `update orders set total = 9999999999.99, created_at = now() where id in (${pagados} limit 101)`,
    `update orders set notes = 'Sin cebolla' where id in (${pagados} limit 2)`,
    `delete from orders where id in (select id from orders o where o.company_id = '${otro}'
       and not exists (select from club_movimientos where order_id = o.id) limit 2)`,
  ]) {
    await servidor.base.consultar(cambio)
    await comparar()
  }
  await servidor.base.consultar('select privado.sumar_ventas_diarias()')
  await comparar()

  const { gmv_total, pedidos_total, altas_por_semana } = await llamar<{
    gmv_total: Record<string, number>
    pedidos_total: number
    altas_por_semana: { altas: number }[]
  }>(valeria, 'plataforma_resumen')
  // The amounts by currency are spread beside the count to give the same shape as the row. As
  // toEqual allows no extra key, this also shows that MXN is the only currency reported.
  expect([{ ...gmv_total, pedidos_total }]).toEqual(
    await servidor.base.consultar(`select count(*)::int as pedidos_total,
      (sum(total - discount_amount) filter (where status = 'pagado'))::float8 as "MXN"
      from orders where status <> 'cancelado'`),
  )
  expect(altas_por_semana).toHaveLength(12)
  // The twelve weeks add up to the number of restaurants only while every one in the test data was
  // opened within them.
  expect(altas_por_semana.reduce((suma, { altas }) => suma + altas, 0)).toBe((await buscar({})).total)
})

test('restaurants are found by what somebody on the phone says of them', async () => {
  await servidor.base.consultar(
    `insert into company_domains (company_id, host, estado) values ($1, 'www.tacosbravo.mx', 'pendiente'), ($2, 'www.tacosbravo.mx', 'reto')`,
    [demo, otro],
  )
  // Spaces, capitals and accents do not matter, and a piece of an email or a domain is enough.
  // Both restaurants have the same domain, but the row in state reto does not count, so demo alone
  // is found. A percent sign is taken as a character and not as a wildcard, or it would find
  // everybody.
  const casos: [object, string[]][] = [
    [{ p_buscar: ' cafe la nina ' }, ['cafe-la-nina']],
    [{ p_buscar: 'CAJERO@OTRO' }, ['otro']],
    [{ p_buscar: 'tacosbravo' }, ['demo']],
    [{ p_buscar: '%' }, []],
    [{ p_orden: 'nombre', p_limit: 2, p_offset: 1 }, ['nuevo', 'cafe-la-nina']],
    [{ p_orden: 'nombre', p_offset: 50 }, []],
  ]
  for (const [filtros, esperados] of casos)
    expect(await slugs(filtros), JSON.stringify(filtros)).toEqual(esperados)
  // The total counts all that match and not the page, so it stays 7 where the page itself is
  // empty.
  expect((await buscar({ p_offset: 50 })).total).toBe(7)

  // The day comes from the database's own conversion, so the test does not depend on the time zone
  // of the machine. The same day as start and end must find the restaurant: both ends are
  // included.
  const [dia] = await consultar<string>(
    `select privado.dia_de_plataforma(created_at)::text as valor from companies where slug = 'otro'`,
  )
  expect(await slugs({ p_creada_desde: dia, p_creada_hasta: dia })).toEqual(['otro'])

  // Compares the list with itself sorted, which leaves restaurants with equal counts free to come
  // in either order.
  const { rows } = await buscar({ p_orden: 'pedidos' })
  expect(rows.map(({ pedidos_30d }) => pedidos_30d)).toEqual(
    rows.map(({ pedidos_30d }) => pedidos_30d).toSorted((una, otra) => otra - una),
  )
  expect(rows.find(({ slug }) => slug === 'demo')?.dueno_email).toBe('admin@demo.test')

  // Amounts are ranked among those of one currency; the one that most restaurants have comes first.
  const cobrarEn = (moneda: string) =>
    servidor.base.consultar('update companies set currency = $2 where id = $1', [demo, moneda])
  expect((await slugs({ p_orden: 'gmv' }))[0]).toBe('demo')
  // With demo alone in euros its amount no longer competes with those in pesos, and it falls from
  // first to last. The currency is put back because the next test expects MXN.
  await cobrarEn('EUR')
  expect((await slugs({ p_orden: 'gmv' })).at(-1)).toBe('demo')
  await cobrarEn('MXN')
})

test('a restaurant is shown without its secrets, and an address that leads nowhere as nothing', async () => {
  await servidor.base.ejecutar(`
    insert into company_integrations (company_id, provider, enabled) values ('${demo}', 'resend', true);
    insert into company_integration_secrets (company_id, provider, name, value) values ('${demo}', 'resend', 'llave', 'secretísima');`)
  const ficha = await llamar<{ sucursales: object[] }>(valeria, 'plataforma_empresa', { p_company: demo })
  // The integration tells by con_secreto that a key is stored, without giving it. The audit entry
  // of the opening has no actor.
  expect(ficha).toMatchObject({
    empresa: { slug: 'demo', status: 'active', currency: 'MXN' },
    usuarios: 10,
    duenos: [
      { email: 'admin@demo.test', rol: 'admin', confirmado: true },
      { email: 'co_admin@demo.test', rol: 'co_admin' },
    ],
    integraciones: expect.arrayContaining([{ proveedor: 'resend', activa: true, con_secreto: true }]),
    auditoria: [{ action: 'empresa.alta', actor_email: null }],
  })
  expect(ficha.sucursales).toHaveLength(2)
  // Searches the whole answer as text, so the value would be found at whatever depth it appeared.
  expect(JSON.stringify(ficha)).not.toContain('secretísima')
  // An unknown id, a word and an empty text all give null. The last two are no uuids, and must not
  // end in a conversion error.
  for (const p_company of [randomUUID(), 'demo', '']) {
    expect(await llamar(valeria, 'plataforma_empresa', { p_company })).toBeNull()
  }

  // Whoever opened it has left. He is nobody to ask any more.
  await servidor.base.ejecutar(`
    update user_roles set role = 'admin' where user_id = (select id from auth.users where email = 'co_admin@demo.test');
    update auth.users set banned_until = 'infinity' where id = '${admin}'`)
  expect((await buscar({ p_buscar: 'demo.test' })).rows[0]?.dueno_email).toBe('co_admin@demo.test')
  expect(await llamar(valeria, 'plataforma_empresa', { p_company: demo })).toMatchObject({
    duenos: [{ email: 'co_admin@demo.test' }],
  })
  // The next tests act as admin and need the ban lifted.
  await servidor.base.ejecutar(`
    update user_roles set role = 'co_admin' where user_id = (select id from auth.users where email = 'co_admin@demo.test');
    update auth.users set banned_until = null where id = '${admin}'`)
})

test('the console always keeps somebody who can open it', async () => {
  // Two accounts that exist but cannot sign in: one has not confirmed its address, the other is
  // banned without end.
  const [sinConfirmar, desactivada] = [randomUUID(), randomUUID()]
  await servidor.base.consultar(
    `insert into auth.users (id, email, email_confirmed_at, banned_until) values
       ($1, 'nueva@prueba.test', null, null), ($2, 'fuera@prueba.test', now(), 'infinity')`,
    [sinConfirmar, desactivada],
  )
  const agregar = (p_email: string) => llamar(valeria, 'plataforma_admin_agregar', { p_email })
  const quitar = (quien: string, p_user: string) => llamar(quien, 'plataforma_admin_quitar', { p_user })
  for (const correo of ['nadie@prueba.test', 'nueva@prueba.test', 'fuera@prueba.test', '']) {
    // P0001 is the code of an exception raised by the function itself, so these are refusals with
    // a reason and not failures of the database.
    await expect(agregar(correo), correo).rejects.toMatchObject({ code: 'P0001' })
  }
  // Written straight into the table, past the checks above. The list then has three names, yet
  // valeria may not leave, because neither of the others could open the console.
  await servidor.base.consultar('insert into platform_admins select unnest($1::uuid[])', [
    [sinConfirmar, desactivada],
  ])
  await expect(quitar(valeria, valeria)).rejects.toThrow('Nadie más podría entrar a la consola.')

  // The address is trimmed and put in small letters before the account is looked up, as the audit
  // entry shows.
  await agregar(' Cajero@Demo.test ')
  expect(await ultimaEntrada()).toMatchObject({
    action: 'plataforma.admin_agregar',
    target: 'cajero@demo.test',
    details: { antes: 'sin acceso', despues: 'administrador' },
    actor_email: 'operador@tavrix.test',
  })
  // Each removes the other at the same moment: one of them stays.
  const intentos = await Promise.allSettled([quitar(valeria, cajero), quitar(cajero, valeria)])
  // Which of the two wins is left open, so the outcomes are sorted before they are compared.
  expect(intentos.map(({ status }) => status).toSorted()).toEqual(['fulfilled', 'rejected'])

  // Nor does a restaurant lock the door by shutting out the one who works for it.
  const [deja] = await servidor.base.consultar<{ p_visto: string }>(
    'select privado.lo_que_deja($1, null)::text as p_visto',
    [cajero],
  )
  const desactivar = () => llamar(admin, 'equipo_acceso', { p_user: cajero, p_activo: false, ...deja })
  // After the race either may be left. Deleting one and adding the other if absent gives one known
  // state: cajero is the only operator who can come in.
  await servidor.base.consultar('delete from platform_admins where user_id = $1', [valeria])
  await servidor.base.consultar('insert into platform_admins values ($1) on conflict do nothing', [cajero])
  await expect(desactivar()).rejects.toThrow('Pide a Tavrix')
  // With valeria back somebody else can open the console, and the same call now goes through.
  await servidor.base.consultar('insert into platform_admins values ($1)', [valeria])
  await desactivar()
})

test('whoever knew a new operator’s password before does not come in with it', async () => {
  const password = 'ocho8888'
  const [deRestaurante, deExtrano] = ['socia@tavrix.test', 'colega@tavrix.test']
  const { error } = await servidor
    .cliente(await servidor.token(admin))
    .functions.invoke('create-user', { body: { email: deRestaurante, password, role: 'mesero' } })
  expect(error).toBeNull()
  // A stranger signed up with the address, and its owner opened the link.
  await servidor.cliente().auth.signUp({ email: deExtrano, password })

  for (const email of [deRestaurante, deExtrano]) {
    const entrar = () => servidor.cliente().auth.signInWithPassword({ email, password })
    // Signs in before the account is named, to hold a session that was opened with the old
    // password. Naming has to end both: the session is refused at the next call and the password
    // no longer works.
    const suya = servidor.cliente((await entrar()).data.session?.access_token)
    expect(await llamar(valeria, 'plataforma_admin_agregar', { p_email: email })).toBe(true)
    expect((await suya.rpc('plataforma_admins')).error).toBeTruthy()
    expect((await entrar()).error?.code).toBe('invalid_credentials')
    // False tells that the account was an operator already, so nothing changed.
    expect(await llamar(valeria, 'plataforma_admin_agregar', { p_email: email })).toBe(false)
  }
})

test('a domain’s owner is changed for one restaurant at a time', async () => {
  const host = 'www.marea.mx'
  await servidor.base.consultar('insert into company_domains (company_id, host) values ($1, $3), ($2, $3)', [
    demo,
    otro,
    host,
  ])
  const verificar = (p_verificado: boolean, p_company?: string) =>
    llamar(valeria, 'plataforma_verificar_dominio', { p_host: host, p_verificado, p_company })
  const dueno = async () =>
    (await llamar<{ slug: string } | null>(null, 'resolve_company', { p_host: host }))?.slug

  // With two restaurants claiming the host and none named, the function refuses to choose. Once it
  // is verified for one, the other is refused too.
  await expect(verificar(true)).rejects.toThrow('Varios restaurantes')
  await verificar(true, otro)
  expect(await dueno()).toBe('otro')
  expect(await ultimaEntrada()).toMatchObject({
    action: 'dominio.verificado',
    target: host,
    company_id: otro,
  })
  await expect(verificar(true, demo)).rejects.toThrow('verificado para Marea Alta')

  const codigo = `select txt_valor as valor from company_domains where host = $1 and company_id = $2`
  const [antes] = await consultar<string>(codigo, host, otro)
  await verificar(false, otro)
  // Withdrawing a second time changes nothing and leaves no entry: the audit keeps two, one for
  // verifying and one for withdrawing. The refused calls left none either.
  await verificar(false, otro)
  expect(await dueno()).toBeUndefined()
  expect(
    await consultar(`select count(*)::int as valor from platform_audit where target = $1`, host),
  ).toEqual([2])
  // The record that proved it stands in the domain still, and must not do so again by itself.
  expect(await consultar(codigo, host, otro)).not.toEqual([antes])
})

test('a setting names the first operator, whatever somebody has done with his address before', async () => {
  const { base } = servidor
  const nombrar = (correo: string) => base.transaccion((tx) => nombrarOperador(tx, correo))
  const operadores = () =>
    base.consultar(
      'select u.email, u.encrypted_password as clave from platform_admins join auth.users u on u.id = user_id',
    )
  // Gives valeria a sign-in later than any before. An operator who has really come in keeps the
  // setting from naming another.
  await base.ejecutar(
    `update auth.users set last_sign_in_at = now() + interval '1 second' where id = '${valeria}'`,
  )
  expect(await nombrar('otra@casa.test')).toMatchObject({ nombrado: false })

  // Starts with no operator and no audit, and with an account somebody opened early under that
  // address with a password of his own. Naming it must clear that password.
  await base.ejecutar(`delete from platform_admins; delete from platform_audit;
    insert into auth.users (email, encrypted_password) values ('duena@casa.test', 'de quien se adelantó')`)
  expect(await nombrar('Duena@casa.test')).toMatchObject({ nombrado: true })
  expect(await operadores()).toEqual([{ email: 'duena@casa.test', clave: null }])

  // The address was mistyped: its owner must not get in, and who was meant must.
  expect(await nombrar('nueva@casa.test')).toMatchObject({ nombrado: true })
  expect(await operadores()).toEqual([{ email: 'nueva@casa.test', clave: null }])
  // Signing up with it now gives no password to the account.
  await servidor.cliente().auth.signUp({ email: 'nueva@casa.test', password: 'de un extraño' })
  expect(await operadores()).toEqual([{ email: 'nueva@casa.test', clave: null }])
})
