import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Identidad } from '../../server/identidad.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../server/pruebas/servidor.ts'

/** Readable ids: the same letter always names the same row. */
const id = (letra: string) => `00000000-0000-4000-8000-${letra.repeat(12)}`
const demo = id('d')
const otro = id('0')
const personal = {
  admin: id('1'),
  co_admin: id('2'),
  encargado: id('3'),
  mesero: id('4'),
  adminDeOtro: id('5'),
}
const [centro, norte, ajena] = [id('a'), id('b'), id('c')]
const [rollos, platillo, arroz, salmonAjeno] = [id('6'), id('7'), id('8'), id('9')]

let servidor: ServidorDePrueba

beforeAll(async () => {
  servidor = await abrirServidorDePrueba('supabase')
  await servidor.base.ejecutar(`
    insert into auth.users (id) values ('${Object.values(personal).join("'), ('")}');
    insert into companies (id, slug, name) values ('${demo}', 'demo', 'Demo'), ('${otro}', 'otro', 'Otro');
    insert into branches (id, company_id, name, slug) values ('${centro}', '${demo}', 'Centro', 'centro'),
      ('${norte}', '${demo}', 'Norte', 'norte'), ('${ajena}', '${otro}', 'Ajena', 'ajena');
    insert into profiles (user_id, company_id)
      select id, case id when '${personal.adminDeOtro}' then '${otro}'::uuid else '${demo}' end from auth.users;
    insert into user_roles (user_id, company_id, role) values ('${personal.admin}', '${demo}', 'admin'),
      ('${personal.co_admin}', '${demo}', 'co_admin'), ('${personal.encargado}', '${demo}', 'encargado'),
      ('${personal.mesero}', '${demo}', 'mesero'), ('${personal.adminDeOtro}', '${otro}', 'admin');
    insert into user_branches values ('${personal.encargado}', '${centro}'), ('${personal.mesero}', '${centro}');

    insert into categories (id, company_id, name) values ('${rollos}', '${demo}', 'Rollos');
    insert into products (id, company_id, category_id, name, price, available, internal_only) values
      ('${platillo}', '${demo}', '${rollos}', 'Ñandú  Crème', 90, true, false),
      (gen_random_uuid(), '${demo}', '${rollos}', 'Apagado', 90, false, false),
      (gen_random_uuid(), '${demo}', '${rollos}', 'De la casa', 90, true, true);
    insert into product_proteins (company_id, product_id, name, price)
      select company_id, id, 'Camarón, ' || name, 120 from products;
    insert into ingredients (id, company_id, name) values ('${arroz}', '${demo}', 'Arroz'),
      ('${salmonAjeno}', '${otro}', 'Salmón');
    insert into branch_stock (branch_id, ingredient_id, current_stock) values ('${centro}', '${arroz}', 500);
  `)
})
afterAll(() => servidor.cerrar())

/** Runs one statement as a member of the staff or as the public, on the site of a restaurant or on none. */
function como<Fila>(quien: keyof typeof personal | 'publico', sql: string, sitio?: string): Promise<Fila[]> {
  const rol = quien === 'publico' ? 'anon' : 'authenticated'
  const identidad: Identidad = {
    rol,
    reclamos: quien === 'publico' ? { role: rol } : { role: rol, sub: personal[quien] },
    cabeceras: sitio ? { 'x-tavrix-empresa': sitio } : {},
    metodo: 'POST',
    ruta: '/',
  }
  return servidor.base.comoPersona(identidad, (tx) => tx.consultar<Fila>(sql))
}

test.each([
  { quien: 'publico', sitio: demo, platillos: 1 },
  { quien: 'publico', sitio: otro, platillos: 0 },
  { quien: 'publico', sitio: undefined, platillos: 0 },
  { quien: 'mesero', sitio: undefined, platillos: 3 },
  { quien: 'adminDeOtro', sitio: undefined, platillos: 0 },
  { quien: 'adminDeOtro', sitio: demo, platillos: 1 },
] as const)('$quien on the site $sitio sees $platillos dishes with their proteins', async (caso) => {
  expect(await como(caso.quien, 'select name from products', caso.sitio)).toHaveLength(caso.platillos)
  expect(await como(caso.quien, 'select name from product_proteins', caso.sitio)).toHaveLength(caso.platillos)
})

test('a till without a session gets an error instead of a shorter menu', async () => {
  await expect(como('publico', 'select * from products', demo)).rejects.toMatchObject({ code: '42501' })
})

const gasto = (sucursal: string) =>
  `insert into expenses (branch_id, name, amount, expense_date) values ('${sucursal}', 'Hielo', 50, '2027-01-01')`
const pago = `insert into pagos_nomina (branch_id, empleado, fecha, monto) values ('${centro}', 'Ana', '2027-01-01', 900)`
const receta = (insumo: string) =>
  `insert into product_recipes (product_id, ingredient_id, quantity) values ('${platillo}', '${insumo}', 1)`
const minimo = `insert into branch_stock (branch_id, ingredient_id, min_stock_alert) values ('${centro}', '${arroz}', 9)
  on conflict (branch_id, ingredient_id) do update set branch_id = excluded.branch_id,
  ingredient_id = excluded.ingredient_id, min_stock_alert = excluded.min_stock_alert`

test.each([
  ['co_admin', `insert into categories (name) values ('Postres')`],
  ['co_admin', receta(arroz)],
  ['co_admin', minimo],
  ['encargado', gasto(centro)],
  ['admin', pago],
] as const)('%s may write: %s', async (quien, sql) => {
  await expect(como(quien, sql)).resolves.toEqual([])
})

const sinPermiso = '42501'
const sinReferencia = '23503'
const noCabe = '23514'
test.each([
  ['mesero', `insert into categories (name) values ('Postres')`, sinPermiso],
  ['admin', `insert into categories (name, company_id) values ('Postres', '${otro}')`, sinPermiso],
  [
    'adminDeOtro',
    `insert into products (name, price, category_id) values ('X', 1, '${rollos}')`,
    sinReferencia,
  ],
  ['adminDeOtro', receta(salmonAjeno), sinReferencia],
  ['admin', receta(salmonAjeno), sinReferencia],
  ['admin', `delete from categories where id = '${rollos}'`, sinReferencia],
  ['admin', `update branch_stock set current_stock = 1`, sinPermiso],
  ['admin', `update branch_stock set branch_id = '${norte}'`, 'P0001'],
  ['admin', `insert into ingredients (name, current_stock) values ('Sal', 5)`, sinPermiso],
  ['admin', gasto(ajena), sinPermiso],
  ['encargado', gasto(norte), sinPermiso],
  ['co_admin', pago, sinPermiso],
  // Everybody who listens gets the whole row at each change.
  ['admin', `update products set description = repeat('x', 2001)`, noCabe],
  ['admin', `update products set no_disponible_en = array_fill('${centro}'::uuid, array[1001])`, noCabe],
  ['admin', `update ingredients set notes = repeat('x', 2001)`, noCabe],
  ['encargado', gasto(centro).replace("'Hielo'", "repeat('x', 2001)"), noCabe],
] as const)('%s may not write: %s', async (quien, sql, code) => {
  await expect(como(quien, sql)).rejects.toMatchObject({ code })
})

test('"Agotado hoy" ends with the branch\'s day', async () => {
  const agotado = async () =>
    (await servidor.base.consultar(`select no_disponible_en as en from products where id = '${platillo}'`))[0]
  const terminar = async (timezone: string) => {
    await servidor.base.consultar('update branches set timezone = $1 where id = $2', [timezone, centro])
    await servidor.base.ejecutar('select privado.terminar_agotados()')
  }
  await terminar('Pacific/Pago_Pago')
  await como('admin', `select cambiar_disponibilidad_sucursal('${platillo}', '${centro}', false)`)
  await terminar('Pacific/Pago_Pago')
  expect(await agotado()).toEqual({ en: [centro] })
  // There it is tomorrow at any hour.
  await terminar('Pacific/Kiritimati')
  expect(await agotado()).toEqual({ en: [] })
})

test('dishes of one name get addresses of their own, which outlive a new name', async () => {
  const alta = `insert into products (name, price, category_id) values ('Ñandu creme!', 80, '${rollos}') returning slug`
  expect(await como('admin', alta)).toEqual([{ slug: 'nandu-creme-2' }])
  const cambio = `update products set name = 'Rollo nuevo' where id = '${platillo}' returning slug`
  expect(await como('admin', cambio)).toEqual([{ slug: 'nandu-creme' }])
})

test('two branches that run out of the same dish at the same moment are both marked', async () => {
  const cambiar = async (quien: keyof typeof personal, sucursal: string, disponible: boolean) => {
    const [fila] = await como<{ agotado: string[] | null }>(
      quien,
      `select cambiar_disponibilidad_sucursal('${platillo}', '${sucursal}', ${disponible}) as agotado`,
    )
    return fila?.agotado
  }
  await servidor.base.ejecutar(`update products set available = false where id = '${platillo}'`)
  const alMismoTiempo = [cambiar('admin', centro, false), cambiar('co_admin', norte, false)]
  expect((await Promise.all(alMismoTiempo)).map((agotado) => agotado?.length).sort()).toEqual([1, 2])
  // Back in one branch, the dish is back on the menu.
  expect(await cambiar('admin', centro, true)).toEqual([norte])
  expect(await como('admin', `select available from products where id = '${platillo}'`)).toEqual([
    { available: true },
  ])
  expect(await cambiar('admin', norte, true)).toEqual([])
  expect(await cambiar('mesero', centro, false)).toBeNull()
  expect(await cambiar('admin', ajena, false)).toBeNull()
  expect(await cambiar('adminDeOtro', ajena, false)).toBeNull()
})

test('two people who change the proteins of one dish undo nothing of each other', async () => {
  const [res = '', pollo = '', queso = '', coco = ''] = Array.from({ length: 4 }, () => crypto.randomUUID())
  const alta = `insert into products (name, price, category_id) values ('Gringa', 90, '${rollos}') returning id`
  const [gringa] = await como<{ id: string }>('admin', alta)
  const guardar = (quien: 'admin' | 'co_admin' | 'mesero', cambios: object[], quitadas: string[] = []) =>
    como(quien, `select guardar_proteinas('${gringa?.id}', '${JSON.stringify(cambios)}', '{${quitadas}}')`)
  const nueva = (cual: string, name: string, price: number) => ({ id: cual, name, price, is_active: true })
  await guardar('admin', [nueva(res, 'Res', 149), nueva(pollo, 'Pollo', 99)])

  // Both forms were opened now. One adds two and takes the chicken off, the other deletes it.
  await Promise.all([
    guardar('admin', [{ id: pollo, is_active: false }, nueva(queso, 'Queso', 79), nueva(coco, 'Coco', 85)]),
    guardar('co_admin', [{ id: res, is_active: false }], [pollo]),
  ])
  const quedan = () =>
    como(
      'admin',
      `select name, is_active, sort_order, (select price::float from products where id = product_id) as desde
       from product_proteins where product_id = '${gringa?.id}' order by sort_order`,
    )
  expect(await quedan()).toEqual([
    { name: 'Res', is_active: false, sort_order: 1, desde: 79 },
    { name: 'Queso', is_active: true, sort_order: 2, desde: 79 },
    { name: 'Coco', is_active: true, sort_order: 3, desde: 79 },
  ])
  await guardar('admin', [{ id: pollo, is_active: true }], [queso])
  expect(await quedan()).toMatchObject([{ name: 'Res' }, { name: 'Coco', sort_order: 2, desde: 85 }])
  await expect(guardar('mesero', [], [coco])).rejects.toThrow('Ya no existe')
})

test.each([
  ['guardar_receta', 'product_recipes', 'product_id', `select '${platillo}' as id`],
  [
    'privado.guardar_ranuras',
    'promotion_items',
    'promotion_id',
    `insert into promotions (name) values ('2x1') returning id`,
  ],
  [
    'privado.guardar_entradas',
    'conversion_inputs',
    'conversion_id',
    `insert into ingredient_conversions (source_quantity, result_quantity, result_name, result_unit)
     values (1, 1, 'Masa', 'g') returning id`,
  ],
  [
    'privado.guardar_componentes',
    'compound_recipe_ingredients',
    'compound_recipe_id',
    `insert into compound_recipes (yield_quantity, result_name, result_unit) values (1, 'Salsa', 'ml') returning id`,
  ],
])('%s replaces the whole list, or nothing of it', async (funcion, tabla, columna, alta) => {
  const [fila] = await como<{ id: string }>('admin', alta)
  const guardar = (cantidades: number[], quien: keyof typeof personal = 'admin') => {
    const lineas = cantidades.map((quantity) => ({
      quantity,
      ingredient_id: arroz,
      item_label: 'Taco',
      must_be_participant: false,
    }))
    return como(quien, `select ${funcion}('${fila?.id}', '${JSON.stringify(lineas)}')`)
  }
  const guardadas = async () =>
    (
      await como<{ quantity: number }>(
        'admin',
        `select quantity::float from ${tabla} where ${columna} = '${fila?.id}' order by quantity`,
      )
    ).map(({ quantity }) => quantity)

  await guardar([1, 2])
  await expect(guardar([3, 0])).rejects.toMatchObject({ code: '23514' })
  await expect(guardar([3], 'encargado')).rejects.toThrow('Ya no existe')
  await expect(guardar([3], 'adminDeOtro')).rejects.toThrow('Ya no existe')
  expect(await guardadas()).toEqual([1, 2])
  await Promise.all([guardar([4, 5]), guardar([4, 5]), guardar([4, 5])])
  expect(await guardadas()).toEqual([4, 5])
  await guardar([])
  expect(await guardadas()).toEqual([])
})

test('a press changes the areas of its branch alone, and leaves no dish without a kitchen', async () => {
  const areas = await servidor.base.consultar<{ id: string; name: string }>(`
    insert into work_areas (branch_id, name, pin_code) values ('${centro}', 'Barra', '1'), ('${centro}', 'Parrilla', '2'),
      ('${norte}', 'Lejos', '3') returning id, name`)
  const cuales = (nombres: string) =>
    `'{${areas.filter(({ name }) => nombres.includes(name)).map((area) => area.id)}}'::uuid[]`
  const cambiar = async (
    quitar: string,
    poner: string,
    noVa?: boolean,
    quien: keyof typeof personal = 'admin',
  ) => {
    const [p] = await como<{ work_area_id: string; areas_extra: string[]; no_va_a_cocina: boolean }>(
      quien,
      `select * from cambiar_areas_de_platillos('{${platillo}}', ${cuales(quitar)}, ${cuales(poner)}, ${noVa ?? null})`,
    )
    const nombres = [p?.work_area_id, ...(p?.areas_extra ?? [])].map(
      (cual) => areas.find((area) => area.id === cual)?.name ?? 'ninguna',
    )
    return `${nombres.join(', ')}${p?.no_va_a_cocina ? ', no va' : ''}`
  }
  expect(await cambiar('', 'Lejos')).toBe('Lejos')
  // Two administrators at once.
  await Promise.all([cambiar('', 'Barra'), cambiar('', 'Parrilla')])
  expect(await cambiar('Parrilla', '')).toBe('Lejos, Barra')
  expect(await cambiar('Lejos', '')).toBe('Barra')
  expect(await cambiar('', 'Lejos')).toBe('Barra, Lejos')
  expect(await cambiar('Barra', 'Parrilla')).toBe('Parrilla, Lejos')
  expect(await cambiar('Parrilla, Barra', '', true)).toBe('Lejos, no va')
  expect(await cambiar('Lejos', '')).toBe('ninguna, no va')
  expect(await cambiar('', '', false)).toBe('ninguna')
  await expect(cambiar('', 'Barra', false, 'encargado')).rejects.toThrow('Ya no existe')
  await servidor.base.ejecutar('delete from work_areas')
})

const masa = id('e')
const guardarPreparado = (tipo: string) => (nuevo: boolean, lineas: string) =>
  `select guardar_preparado('${tipo}', '${id('f')}', ${nuevo}, 'Masa', 'g', 2, 0.5, '', '${lineas}', '${masa}')`

test.each([
  {
    que: 'a promotion',
    guardar: (nueva: boolean, lineas: string) =>
      `select guardar_promocion('${id('f')}', ${nueva}, '{"name": "Masa", "promotion_type": "fixed_price",
        "price": 2, "is_active": true, "valid_dine_in": true, "valid_pickup": true, "valid_delivery": false,
        "valid_days": ["martes"]}', '${lineas}')`,
    leer: `select name, price::float as cuanto, array(select quantity::float from promotion_items) as lineas from promotions
      where id = '${id('f')}'`,
    borrar: `delete from promotions where id = '${id('f')}'`,
  },
  {
    que: 'a conversion with its ingredient',
    guardar: guardarPreparado('prepared'),
    leer: `select g.name, c.result_quantity::float as cuanto, array(select quantity::float from conversion_inputs) as lineas
      from ingredients g left join ingredient_conversions c on c.result_ingredient_id = g.id where g.id = '${masa}'`,
    borrar: `delete from ingredient_conversions; delete from ingredients where id = '${masa}'`,
  },
  {
    que: 'a compound recipe with its ingredient',
    guardar: guardarPreparado('compound'),
    leer: `select g.name, r.yield_quantity::float as cuanto,
        array(select quantity::float from compound_recipe_ingredients) as lineas
      from ingredients g left join compound_recipes r on r.result_ingredient_id = g.id where g.id = '${masa}'`,
    borrar: `delete from compound_recipes; delete from ingredients where id = '${masa}'`,
  },
])('$que is stored whole and once, or not at all', async ({ guardar, leer, borrar }) => {
  const enviar = (nueva: boolean, cantidades: number[], quien: keyof typeof personal = 'admin') => {
    const lineas = cantidades.map((quantity) => ({
      quantity,
      ingredient_id: arroz,
      item_label: 'Taco',
      must_be_participant: false,
    }))
    return como(quien, guardar(nueva, JSON.stringify(lineas)))
  }
  const guardada = (lineas: number[]) => [{ name: 'Masa', cuanto: 2, lineas }]

  await expect(enviar(true, [1, 0])).rejects.toMatchObject({ code: '23514' })
  await expect(enviar(true, [1], 'encargado')).rejects.toMatchObject({ code: '42501' })
  expect(await como('admin', leer)).toEqual([])
  // The answer got lost, and the form comes again while the first one is still at work. Once would meet by luck alone.
  for (let vez = 0; vez < 8; vez++) {
    await servidor.base.ejecutar(borrar)
    await Promise.all([enviar(true, [1]), enviar(true, [1]), enviar(true, [1])])
  }
  expect(await como('admin', leer)).toEqual(guardada([1]))
  await enviar(false, [3, 4])
  await expect(enviar(false, [5, 0])).rejects.toMatchObject({ code: '23514' })
  await expect(enviar(true, [5], 'adminDeOtro')).rejects.toThrow('Ya no existe')
  expect(await como('admin', leer)).toEqual(guardada([3, 4]))

  await servidor.base.ejecutar(borrar)
  // What somebody has deleted meanwhile does not come back as half a thing.
  await expect(enviar(false, [6])).rejects.toThrow('Ya no existe')
  expect(await como('admin', leer)).toEqual([])
})

test.each([
  {
    que: 'a recipe',
    guardar: (lineas: string, leidas: string) =>
      `select guardar_receta('${platillo}', '${lineas}', ${leidas})`,
    leer: `select array_agg(quantity::float) as hay from product_recipes where product_id = '${platillo}'`,
  },
  {
    que: 'a promotion',
    alta: `insert into promotions (id, name) values ('${id('f')}', '2x1')`,
    guardar: (lineas: string, leidas: string) =>
      `select guardar_promocion('${id('f')}', false, '{}', '${lineas}', ${leidas})`,
    leer: `select array_agg(quantity::float) as hay from promotion_items where promotion_id = '${id('f')}'`,
  },
  ...['prepared', 'compound'].map((tipo) => ({
    que: `a preparation that is ${tipo}`,
    alta: guardarPreparado(tipo)(true, `[{"ingredient_id": "${arroz}", "quantity": 1}]`),
    guardar: (lineas: string, leidas: string) =>
      guardarPreparado(tipo)(false, lineas).replace(
        /\)$/,
        `, jsonb_build_object('nombre', 'Masa', 'unidad', 'g', 'rinde', 2, 'notas', null, 'componentes', ${leidas}))`,
      ),
    leer: `select array_agg(quantity::float) as hay from
      (select quantity from conversion_inputs union all select quantity from compound_recipe_ingredients) i`,
  })),
])(
  'whoever has read $que undoes nothing that a colleague has changed since',
  async ({ alta, guardar, leer }) => {
    const lista = (...cantidades: number[]) =>
      JSON.stringify(
        cantidades.map((quantity) =>
          leer.includes('promotion')
            ? {
                quantity,
                item_label: 'Taco',
                category_id: null,
                product_id: null,
                must_be_participant: false,
              }
            : { quantity, ingredient_id: arroz },
        ),
      )
    const cambiar = (lineas: string, leidas: string) => como('admin', guardar(lineas, `'${leidas}'::jsonb`))
    if (alta) await como('admin', alta)
    await cambiar(lista(1), lista())
    await cambiar(lista(1, 2), lista(1))
    await expect(cambiar(lista(3), lista(1))).rejects.toMatchObject({ hint: 'cuenta_cambiada' })
    // Only the answer had got lost.
    await cambiar(lista(1, 2), lista(1))
    expect(await como('admin', leer)).toEqual([{ hay: [1, 2] }])
    await servidor.base.ejecutar(`delete from product_recipes; delete from promotions where id = '${id('f')}';
    delete from ingredient_conversions; delete from compound_recipes; delete from ingredients where id = '${masa}'`)
  },
)

test('of a promotion only what a form sends is changed', async () => {
  const guardar = (datos: object, ranuras: object[] | null) =>
    como(
      'admin',
      `select guardar_promocion('${id('f')}', ${ranuras !== null}, '${JSON.stringify(datos)}', '${JSON.stringify(ranuras)}')`,
    )
  const nueva = {
    name: '2x1',
    promotion_type: 'fixed_price',
    price: 99,
    is_active: true,
    valid_days: ['martes'],
  }
  const canales = { valid_dine_in: true, valid_pickup: true, valid_delivery: true }
  await guardar({ ...nueva, ...canales }, [{ quantity: 2, item_label: 'Taco', must_be_participant: false }])
  await guardar({ is_active: false, valid_days: [] }, null)
  await guardar({ price: 109 }, null)
  // Its days are a list: another one than the form has read is somebody else's.
  const conDias = (dias: string[], leidos: string) =>
    como(
      'admin',
      `select guardar_promocion('${id('f')}', false, '${JSON.stringify({ valid_days: dias })}', null, null, '{${leidos}}')`,
    )
  await expect(conDias(['lunes'], 'martes')).rejects.toMatchObject({ hint: 'cuenta_cambiada' })
  await conDias(['lunes'], '')
  await conDias([], 'lunes')
  // Of a single dish the cheapest is all of it, and without dishes nobody gets anything.
  const deUno = guardar({ ...nueva, promotion_type: 'discount_cheapest' }, [
    { quantity: 1, item_label: 'Taco', must_be_participant: false },
  ])
  await expect(deUno).rejects.toThrow('dos o más')
  await expect(guardar(nueva, [])).rejects.toThrow('incluye productos')
  expect(
    await como(
      'admin',
      `select name, price::float, is_active, valid_days, (select sum(quantity)::int from promotion_items) as piezas
      from promotions where id = '${id('f')}'`,
    ),
  ).toEqual([{ name: '2x1', price: 109, is_active: false, valid_days: [], piezas: 2 }])
  await servidor.base.ejecutar(`delete from promotions where id = '${id('f')}'`)
})

test('a category moves past its neighbour, in whatever order others have put them meanwhile', async () => {
  const [a, b, c, d] = ['a', 'b', 'c', 'd'].map(id)
  await servidor.base.ejecutar(`insert into categories (id, company_id, name, display_order) values
    ('${a}', '${otro}', 'A', 3), ('${b}', '${otro}', 'B', 3), ('${c}', '${otro}', 'C', 9), ('${d}', '${otro}', 'D', 10)`)
  const mover = async (categoria = '', vecina = '', antes = true) => {
    await como('adminDeOtro', `select mover_categoria('${categoria}', '${vecina}', ${antes})`)
    const filas = await como<{ name: string }>(
      'adminDeOtro',
      'select name, display_order from categories order by display_order',
    )
    expect(filas).toEqual(filas.map(({ name }, display_order) => ({ name, display_order })))
    return filas.map(({ name }) => name).join('')
  }
  // Both have read ABCD, and the second one's answer gets lost.
  expect(await mover(a, b, false)).toBe('BACD')
  expect(await mover(d, c)).toBe('BADC')
  expect(await mover(d, c)).toBe('BADC')
  await expect(como('admin', `select mover_categoria('${a}', '${b}', true)`)).rejects.toThrow('Ya no existe')
  await servidor.base.ejecutar(`delete from categories where company_id = '${otro}'`)

  // The site's images do the same.
  await servidor.base.ejecutar(`insert into menu_banners (id, company_id, image_url, sort_order) values
    ('${a}', '${otro}', '/a', 1), ('${b}', '${otro}', '/b', 1), ('${c}', '${otro}', '/c', 5)`)
  await como('adminDeOtro', `select mover_banner('${a}', '${b}', false)`)
  await como('adminDeOtro', `select mover_banner('${c}', '${b}', true)`)
  expect(await como('adminDeOtro', 'select image_url from menu_banners order by sort_order')).toEqual(
    ['/c', '/b', '/a'].map((image_url) => ({ image_url })),
  )
  await servidor.base.ejecutar(`delete from menu_banners where company_id = '${otro}'`)
})

test('what was sold of a dish is what was paid for', async () => {
  await servidor.base.ejecutar(`
    insert into orders (id, branch_id, order_number, order_type, status, total, created_at, paid_at) values
      ('${id('d')}', '${centro}', '1', 'pickup', 'pagado', 180, now(), now()),
      ('${id('e')}', '${norte}', '2', 'pickup', 'pagado', 90, now(), now()),
      ('${id('f')}', '${centro}', '3', 'pickup', 'pendiente', 90, now(), null),
      ('${id('a')}', '${centro}', '4', 'pickup', 'pagado', 90, now() - interval '61 days', now());
    insert into order_items (order_id, branch_id, product_id, product_name, quantity, unit_price, subtotal)
      select id, branch_id, '${platillo}', 'Crème', case order_number when '1' then 2 else 1 end, 90, 90 from orders`)
  const vendidos = `select vendidos_por_producto(now() - interval '60 days') as vendidos`
  expect(await como('admin', vendidos)).toEqual([{ vendidos: { [platillo]: 3 } }])
  expect(await como('adminDeOtro', vendidos)).toEqual([{ vendidos: {} }])
  await servidor.base.ejecutar('delete from orders')
})

test('a till offers first what its branch sold most of lately, and nothing that was only given away', async () => {
  await servidor.base.ejecutar(`
    insert into orders (id, branch_id, order_number, order_type, status, total) values ('${id('e')}', '${centro}', '5', 'pickup', 'pendiente', 90);
    insert into order_items (order_id, branch_id, product_id, product_name, quantity, unit_price, subtotal, created_at)
      select '${id('e')}', '${centro}', p.id, p.name, v.piezas, v.precio, 0, now() - v.hace * interval '1 day'
      from (values ('Rollo', 1, 90, 1), ('De la casa', 2, 90, 13), ('Apagado', 9, 0, 1), ('Apagado', 9, 90, 15)) v (nombre, piezas, precio, hace)
      join products p on case v.nombre when 'Rollo' then p.id = '${platillo}' else p.name = v.nombre end`)
  const favoritos = `select array(select case id when '${platillo}' then 'Rollo' else p.name end
    from unnest(favoritos_de_caja('${centro}')) with ordinality f (id, n) join products p using (id) order by n) as nombres`
  expect(await como('admin', favoritos)).toEqual([{ nombres: ['De la casa', 'Rollo'] }])
  await expect(como('adminDeOtro', favoritos)).rejects.toThrow('permiso')
  await servidor.base.ejecutar('delete from orders')
})

test("an ingredient's stock is the sum over the branches", async () => {
  await servidor.base.ejecutar(`
    insert into branch_stock (branch_id, ingredient_id, current_stock) values ('${norte}', '${arroz}', 30);
    update branch_stock set current_stock = current_stock - 120.5 where branch_id = '${centro}';
  `)
  expect(await como('admin', `select current_stock::float from ingredients`)).toEqual([
    { current_stock: 409.5 },
  ])
})

test('a restaurant with a menu, stock and books can be removed whole', async () => {
  await servidor.base.ejecutar(`delete from companies where id = '${demo}'`)
  const quedan = await servidor.base.consultar(`select id from products union all select id from expenses`)
  expect(quedan).toEqual([])
})
