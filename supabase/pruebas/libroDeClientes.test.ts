/*
 * Checks the customer book as an admin sees it: its groups, tabs, search, sorting, pages, totals
 * and contact lists. The setup writes seven customers whose order counts and days since the last
 * order lie right at the edges of the groups. The tests only read that data, so they do not depend
 * on each other's order. Most go through `pagina`, which cuts a page down to its names and its
 * place in the list.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

let local: Taqueria
beforeAll(async () => {
  local = await abrirTaqueria()
  // Each paid for so many orders of 100, the last one so many days ago. The first is the newest in the book.
  const gente: readonly (readonly [name: string, pedidos: number, hace: number])[] = [
    ['Óscar', 0, 0],
    ['Zoe', 1, 14.99],
    ['Ñoño', 1, 15],
    ['Mariana Ríos', 2, 45.5],
    ['Nadia', 2, 46],
    ['Ana', 3, 90.9],
    ['Beto', 4, 91],
  ]
  // Each customer gets orders 0 to `pedidos`. Number 0 is cancelled and must not count, which
  // leaves Óscar with no paid order at all. Number 1 is `hace` days old and each further one a day
  // older, so `hace` is the age of the latest. Phones end in 10 + n, from 5500000010 for Óscar to
  // 5500000016 for Beto. Only Beto has refused promotions; for the others the answer is null.
  // Orders find their customer by name, so names must be unique.
  await local.servidor.base.consultar(
    `with gente as (select * from jsonb_to_recordset($1) g (n int, name text, pedidos int, hace float8)),
     clientes as (
       insert into customers (company_id, name, phone, email, acepta_promos, created_at)
       select $2, name, '55000000' || 10 + n, name || '@correo.test', case name when 'Beto' then false end,
         now() - n * interval '1 day' from gente returning id, name)
     insert into orders (company_id, branch_id, customer_id, order_type, status, total, created_at, paid_at)
     select $2, $3, c.id, 'pickup', case o when 0 then 'cancelado' else 'pagado' end, 100,
       now() - (hace + greatest(o - 1, 0)) * interval '1 day', now()
     from gente join clientes c using (name) cross join generate_series(0, pedidos) o`,
    [
      JSON.stringify(gente.map(([name, pedidos, hace], n) => ({ n, name, pedidos, hace }))),
      casa.empresa,
      casa.centro,
    ],
  )
  // Zoe becomes the one customer with an account, which the tabs `cuenta` and `sin_cuenta` tell
  // apart.
  await local.servidor.base.consultar(`update customers set user_id = $1 where name = 'Zoe'`, [
    local.cuentas.mesero,
  ])
})
afterAll(() => local.cerrar())

const todos = { p_pestana: 'todos', p_grupo: 'todos', p_busca: '', p_orden: 'recent' }

/**
 * `vista` changes only the filters a test is about. What the answer holds besides the customers is
 * passed on, so `toEqual` also checks `total` and `primero`.
 */
async function pagina(vista: Partial<typeof todos>, p_pagina = 1, p_por_pagina = 20) {
  const { clientes, ...lugar } = await local.llamar<{ total: number; clientes: { name: string }[] }>(
    'admin',
    'pagina_de_clientes',
    { ...todos, ...vista, p_pagina, p_por_pagina },
  )
  return { ...lugar, nombres: clientes.map(({ name }) => name) }
}

test('groups go by paid orders and whole days, and say how many are in them', async () => {
  // Part days are dropped: 14.99 days are 14, so Zoe is in no group by days, while 45.5 still
  // count as 45 and 90.9 as 90. A customer can be in two groups, as Ñoño is with one order 15 days
  // ago.
  const grupos = {
    nunca: ['Óscar'],
    uno: ['Zoe', 'Ñoño'],
    d15_45: ['Ñoño', 'Mariana Ríos'],
    d46_90: ['Nadia', 'Ana'],
    d90: ['Beto'],
  }
  for (const [p_grupo, nombres] of Object.entries(grupos)) {
    expect(await pagina({ p_grupo })).toEqual({ total: nombres.length, primero: 1, nombres })
  }
  expect(await pagina({ p_pestana: 'cuenta' })).toMatchObject({ nombres: ['Zoe'] })
  // The counts on tabs and groups cover the whole book whatever is chosen, so `uno` says 2
  // although Zoe has an account. Only the last three figures follow the choice, which leaves Ñoño
  // with one order of 100.
  expect(
    await local.llamar('admin', 'cifras_de_clientes', { p_pestana: 'sin_cuenta', p_grupo: 'uno' }),
  ).toEqual({
    pestanas: { todos: 7, cuenta: 1, sin_cuenta: 6 },
    grupos: { todos: 7, nunca: 1, uno: 2, d15_45: 2, d46_90: 2, d90: 1 },
    clientes: 1,
    pedidos: 1,
    gastado: 100,
  })
})

test('a search finds part of a name in any case, and a number as it was typed', async () => {
  expect(await pagina({ p_busca: 'ANA' })).toMatchObject({ total: 2, nombres: ['Mariana Ríos', 'Ana'] })
  expect(await pagina({ p_busca: '00011' })).toMatchObject({ nombres: ['Zoe'] })
  // The space is kept in the search. Without it, `00` would match each phone in the book.
  expect(await pagina({ p_busca: '0 0' })).toEqual({ total: 0, primero: 1, nombres: [] })
})

test('names are sorted as in Spanish, equals by their names, and a page that is gone gives the last one', async () => {
  const porNombre = ['Ana', 'Beto', 'Mariana Ríos', 'Nadia', 'Ñoño', 'Óscar', 'Zoe']
  expect(await pagina({ p_orden: 'alphabetical' })).toMatchObject({ nombres: porNombre })
  expect(await pagina({ p_orden: 'alphabetical-desc' })).toMatchObject({ nombres: porNombre.toReversed() })
  // From the oldest on, the first page of three holds Beto, Ana and Nadia, so the second starts at
  // place 4.
  expect(await pagina({ p_orden: 'oldest' }, 2, 3)).toEqual({
    total: 7,
    primero: 4,
    nombres: ['Mariana Ríos', 'Ñoño', 'Zoe'],
  })
  const porPedidos = ['Beto', 'Ana', 'Mariana Ríos', 'Nadia', 'Ñoño', 'Zoe', 'Óscar']
  expect(await pagina({ p_orden: 'most-orders' })).toMatchObject({ nombres: porPedidos })
  // Seven customers fill three pages of three, so page 9 falls back to the third, which starts at
  // place 7. Óscar comes last because his cancelled order is not money spent.
  expect(await pagina({ p_orden: 'most-spent' }, 9, 3)).toEqual({ total: 7, primero: 7, nombres: ['Óscar'] })
})

test('a letter to all in view knows who in the whole book refused them', async () => {
  const { clientes, negados } = await local.llamar<Record<string, { phone: string; email: string }[]>>(
    'admin',
    'contactos_de_clientes',
    { ...todos, p_grupo: 'uno', p_orden: 'alphabetical' },
  )
  // Beto has four orders and is outside the group `uno`, yet he is among those who refused.
  // Customers who never answered are not.
  expect(clientes).toMatchObject([{ phone: '5500000012' }, { email: 'Zoe@correo.test' }])
  expect(negados).toEqual([{ phone: '5500000016', email: 'Beto@correo.test' }])
})
