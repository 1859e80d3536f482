/*
 * Calls database functions the way a restaurant's page or a signed-in customer would, and compares
 * the answers with exact values. Fixtures are written as plain SQL through `base`, while the
 * functions under test are mostly reached through `pedir`, with or without a user's token. One
 * restaurant is opened for the whole run and is not reset between tests, so rows and settings left
 * by one test are still there for the next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

/**
 * Padding gives predictable ids: 201 becomes 00000000-0000-4000-8000-000000000201. `map` returns a
 * plain string[], so the cast tells the compiler that both elements exist.
 */
const [ana, beto] = [201, 202].map((n) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`) as [
  string,
  string,
]

let local: Taqueria
beforeAll(async () => {
  local = await abrirTaqueria()
  // Each person has one uuid as both user and customer, which lets the phone test pass a single
  // value for the two. `agua` is made internal here, and the menu expected in the first test does
  // not list it.
  await local.servidor.base.ejecutar(`
    insert into auth.users (id, email) values ('${ana}', 'ana@prueba.test'), ('${beto}', 'beto@prueba.test');
    insert into customers (id, company_id, user_id, name, phone) values
      ('${ana}', '${casa.empresa}', '${ana}', 'Ana', '5512345678'), ('${beto}', '${casa.empresa}', '${beto}', 'Beto', '55');
    update products set internal_only = true where id = '${casa.agua}'`)
})
afterAll(() => local.cerrar())

async function pedir<T>(quien: string | null, funcion: string, argumentos: object, empresa: string) {
  const cliente = local.servidor.cliente(quien ? await local.servidor.token(quien) : undefined)
  // The header names the company separately from the arguments, so a test can make the two
  // disagree. The cast only gives the answer the caller's type; it checks nothing at run time.
  return cliente.rpc(funcion, argumentos).setHeader('x-tavrix-empresa', empresa) as unknown as Promise<{
    data: T
    error: unknown
  }>
}

test('a visitor reads what is sold, at once, and only of the restaurant whose page is open', async () => {
  // `p_company` stays the same in every call and only the header changes, so the last call asks
  // for this menu under another company's page and must get empty lists.
  const carta = (empresa: string) =>
    pedir<{ platillos: { name: string; proteins: object[] }[]; sucursales: { ajustes: object }[] }>(
      null,
      'carta_del_sitio',
      { p_company: casa.empresa },
      empresa,
    )
  const { data } = await carta(casa.empresa)
  expect(data.platillos.map(({ name, proteins }) => [name, proteins])).toEqual([
    ['Taco', []],
    ['Torta', [{ id: casa.pierna, name: 'Pierna', price: 120 }]],
  ])
  expect(data.sucursales).toMatchObject([{ id: casa.centro, ajustes: { delivery_fee: 40 } }])

  // A branch without a zone brings nothing, whatever its settings say.
  const reparte = async (zona: string | null) => {
    // Without a where clause this sets every branch, and the triangle written last remains after
    // the test.
    await local.servidor.base.consultar('update branches set delivery_zone = $1', [zona])
    return (await carta(casa.empresa)).data.sucursales[0]?.ajustes
  }
  expect(await reparte(null)).toMatchObject({ delivery_enabled: false })
  expect(await reparte('[{"lat": 1, "lng": 1}, {"lat": 1, "lng": 2}, {"lat": 2, "lng": 1}]')).toMatchObject({
    delivery_enabled: true,
  })

  const ajena = await carta('00000000-0000-4000-8000-000000000002')
  expect([ajena.data.platillos, ajena.data.sucursales]).toEqual([[], []])
})

test('a promotion says of how many dishes the cheapest is free, unless it wants several kinds of them', async () => {
  // Writes one VALUES row, such as (1, '…'::uuid, true). The cast is needed because a bare quoted
  // literal in that list would become text, which Postgres does not insert into a uuid column.
  const ranura = (cuantos: number, categoria: string | null, participante = false) =>
    `(${cuantos}, ${categoria ? `'${categoria}'::uuid` : 'null'}, ${participante})`
  // One statement does it all: `p` creates the promotion and hands on its id, `q` links the taco,
  // and the last insert adds a row per slot. Postgres runs `q` to the end although nothing reads
  // from it.
  const poner = (nombre: string, ...ranuras: string[]) => `
    with p as (insert into promotions (company_id, name, promotion_type)
      values ('${casa.empresa}', '${nombre}', 'discount_cheapest') returning id),
    q as (insert into product_promotions (company_id, product_id, promotion_id)
      select '${casa.empresa}', '${casa.taco}', id from p)
    insert into promotion_items (company_id, promotion_id, quantity, category_id, must_be_participant)
      select '${casa.empresa}', id, v.* from p, (values ${ranuras.join()}) v;`
  await local.servidor.base.ejecutar(`
    ${poner('Tacos en pareja', ranura(1, casa.platos, true), ranura(1, casa.bebidas, true))}
    ${poner('Platos', ranura(3, casa.platos))}
    ${poner('Plato y bebida', ranura(1, casa.platos), ranura(1, casa.bebidas))}
    ${poner('De un solo taco', ranura(1, casa.platos, true))}
    ${poner('Fija', ranura(1, casa.platos))}
    update promotions set promotion_type = 'fixed_price', price = 99 where name = 'Fija';
    insert into promotions (company_id, name, price) values ('${casa.empresa}', 'De nada', 99);
    ${poner('En la que nadie participa', ranura(2, casa.platos, true))}
    delete from product_promotions x using promotions p where p.id = x.promotion_id and p.name like 'En la que%';
    insert into promotions (company_id, name, is_active) values ('${casa.empresa}', 'Apagada', false)`)
  const { data } = await pedir<{ ofertas: { name: string; regalo: object | null }[] }>(
    null,
    'carta_del_sitio',
    { p_company: casa.empresa },
    casa.empresa,
  )
  // Names missing here must be missing from the answer too, since an extra key fails `toEqual`.
  // 'Tacos en pareja' adds its slots, 1 + 1 = 2.
  expect(Object.fromEntries(data.ofertas.map(({ name, regalo }) => [name, regalo]))).toEqual({
    'Tacos en pareja': { cuantos: 2, platillos: [casa.taco] },
    Platos: { cuantos: 3, platillos: expect.arrayContaining([casa.taco, casa.torta]) },
    'Plato y bebida': null,
    Fija: null,
  })
})

test('a suspended restaurant takes no orders from its site, and promises none; its staff go on', async () => {
  const { base } = local.servidor
  await base.ejecutar('update business_settings set web_enabled = true')
  const [sitio, telefono] = [true, false].map((enLinea) => async () => {
    const [fila] = await base.consultar<{ abierta: boolean }>(
      'select abierta from privado.estado_de_pedidos($1, $2)',
      [casa.centro, enLinea],
    )
    return fila?.abierta
  })
  // Gives the pickup branches, then whether orders are open online and otherwise. A null company
  // turns the first into undefined, as 'cancelled' shows. Ending on 'active' leaves the company
  // usable for the next test.
  const estado = async (status: string) => {
    await base.consultar('update companies set status = $1 where id = $2', [status, casa.empresa])
    const { data } = await pedir<{ ofrece: { recoger: string[] } } | null>(
      null,
      'resolve_company',
      { p_host: 'una' },
      casa.empresa,
    )
    return [data?.ofrece.recoger, await sitio?.(), await telefono?.()]
  }
  expect(await estado('suspended')).toEqual([[], false, true])
  expect(await estado('cancelled')).toEqual([undefined, false, true])
  expect(await estado('active')).toEqual([['centro'], true, true])
})

test('a phone hears of the restaurant for whoever has signed in on it last', async () => {
  const registrar = async (quien: string, p_token: string, p_customer = quien) => {
    const datos = { p_token, p_platform: 'ios', p_company: casa.empresa, p_customer, p_branch: casa.centro }
    return (await pedir(quien, 'registrar_dispositivo', datos, casa.empresa)).error
  }
  const telefonos = () =>
    local.servidor.base.consultar('select token, user_id, customer_id, branch_id from device_tokens')
  expect([await registrar(ana, 'suyo'), await registrar(ana, 'suyo')]).toEqual([null, null])
  expect(await telefonos()).toEqual([
    { token: 'suyo', user_id: ana, customer_id: ana, branch_id: casa.centro },
  ])
  // Nobody is registered as somebody else.
  expect(await registrar(beto, 'suyo', ana)).toBeNull()
  expect(await telefonos()).toEqual([
    { token: 'suyo', user_id: beto, customer_id: null, branch_id: casa.centro },
  ])
  // Beto's row and Ana's eleven would make 12, so expecting 11 means that one was dropped; which
  // one is not asserted.
  for (let n = 0; n < 11; n++) await registrar(ana, `otro ${n}`)
  expect(await telefonos()).toHaveLength(11)
})
