/*
 * Runs SQL against a test server under the roles a request can have, and checks what the database
 * itself allows, hides or refuses. One server is opened and seeded once with two restaurants and
 * five accounts, and the tests share it, so rows that one test writes are still there for those
 * below. Statements go through `como` where the asker's role and claims decide the answer, and
 * straight through `servidor.base` where a test prepares rows or calls an internal function. The
 * order of the tests matters: the wizard test turns `cliente` into a platform admin, which the
 * tests above it rely on it not being.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Ejecutor } from '../../server/database/base.ts'
import { abrirServidorDePrueba, type ServidorDePrueba } from '../../server/pruebas/servidor.ts'

/**
 * Assigned in `beforeAll`, so nothing at module level may use it; the accounts below can be built
 * there because they are plain objects.
 */
let servidor: ServidorDePrueba
const demo = randomUUID()
const otro = randomUUID()
const centro = randomUUID()

/**
 * An account as the tests know it. With `empresa` null it belongs to no restaurant, and the
 * seeding then gives it neither a profile nor a role.
 */
interface Cuenta {
  readonly id: string
  readonly empresa: string | null
  readonly rol?: string
}

/**
 * Makes the object alone. The row in `auth.users` comes from `beforeAll` or from the test that
 * calls this, and until then the id belongs to nobody.
 */
const cuenta = (empresa: string | null, rol?: string): Cuenta => ({ id: randomUUID(), empresa, rol })
const admin = cuenta(demo, 'admin')
const coAdmin = cuenta(demo, 'co_admin')
const cocinero = cuenta(demo, 'cocinero')
const ajeno = cuenta(otro, 'admin')
const cliente = cuenta(null)

/** Runs as an account, or signed out; `visita` is the restaurant whose public page asks. */
function como<T>(quien: Cuenta | null, trabajo: (tx: Ejecutor) => Promise<T>, visita?: string): Promise<T> {
  // The database role and the `role` claim must say the same, so both come from this one value.
  // Signed out, `sub` is left out altogether and not sent as null.
  const rol = quien ? 'authenticated' : 'anon'
  return servidor.base.comoPersona(
    {
      rol,
      reclamos: { role: rol, ...(quien ? { sub: quien.id } : {}) },
      cabeceras: visita ? { 'x-tavrix-empresa': visita } : {},
      metodo: 'POST',
      ruta: '/',
    },
    trabajo,
  )
}

/** The one value that a statement answers with. */
async function valor(tx: Ejecutor, texto: string, valores: readonly unknown[] = []): Promise<unknown> {
  // No row gives undefined, while a row whose first column is SQL null gives null. A `toBeNull` on
  // this result therefore also proves that the statement did answer with a row.
  const [fila] = await tx.consultar<Record<string, unknown>>(texto, valores)
  return fila && Object.values(fila)[0]
}

beforeAll(async () => {
  // The platform's own address is set here, and the cases below with `demo.tavrix.mx` or a bare
  // `tavrix.mx` depend on it.
  servidor = await abrirServidorDePrueba('supabase', { ajustes: { sitio: new URL('https://tavrix.mx') } })
  await servidor.base.transaccion(async (tx) => {
    // The old `created_at` matters: the test about letters expects a restaurant created today to
    // be treated differently, and sets the date to now to show it.
    await tx.consultar(
      `insert into public.companies (id, slug, name, created_at)
       values ($1, 'demo', 'Tacos Demo', '2020-01-01'), ($2, 'otro', 'Otro', '2020-01-01')`,
      [demo, otro],
    )
    await tx.consultar(
      `insert into public.branches (id, company_id, name, slug) values ($1, $2, 'Centro', 'centro')`,
      [centro, demo],
    )
    for (const { id, empresa, rol } of [admin, coAdmin, cocinero, ajeno, cliente]) {
      await tx.consultar('insert into auth.users (id, email) values ($1, $2)', [id, `${id}@demo.test`])
      // `cliente` stops here, with a row in `auth.users` and nothing else. It also has no
      // confirmed address, which a later case counts on.
      if (!empresa) continue
      await tx.consultar('insert into public.profiles (user_id, company_id) values ($1, $2)', [id, empresa])
      // No column list, so the values follow the column order of the table: a column put in front
      // of these would shift them. The insert into `user_branches` depends on it in the same way.
      await tx.consultar('insert into public.user_roles values ($1, $2, $3)', [id, empresa, rol])
    }
    await tx.consultar('insert into public.user_branches values ($1, $2)', [cocinero.id, centro])
    // Four hosts in three states: two proven and active, one proven once but now in error, and one
    // claimed by `otro` that was never proven. The next two tests expect just the first two to
    // count.
    await tx.consultar(
      `insert into public.company_domains (host, company_id, verified_at, estado) values
         ('www.tacosdemo.mx', $1, now(), 'activo'), ('otro.example', $2, now(), 'activo'),
         ('perdido.example', $1, now(), 'error'), ('robado.example', $2, null, 'pendiente')`,
      [demo, otro],
    )
  })
})
afterAll(() => servidor.cerrar())

test('a host leads to its restaurant', async () => {
  const casos: [string, string | null][] = [
    ['demo.localhost:4000', 'demo'],
    ['WWW.Demo.tavrix.mx.', 'demo'],
    ['demo', 'demo'],
    ['tacosdemo.mx', 'demo'],
    ['www.otro.example:443', 'otro'],
    ['robado.example', null],
    ['a.demo.tavrix.mx', null],
    ['localhost:4000', null],
    ['tavrix.mx', null],
    ['192.168.1.20:5173', null],
    ['', null],
  ]
  await como(null, async (tx) => {
    for (const [host, slug] of casos) {
      const empresa = await valor(tx, 'select public.resolve_company(p_host => $1)', [host])
      // For a null slug `slug && …` is itself null, so this one line covers both kinds of case.
      // For the others the remaining columns of the answer go unchecked.
      expect(empresa, host).toEqual(slug && expect.objectContaining({ slug, public_integrations: null }))
    }
  })
})

test('links in mails lead only to the platform and to proven domains', async () => {
  const casos: [string, boolean][] = [
    ['demo.tavrix.mx', true],
    ['demo.localhost', true],
    ['www.tacosdemo.mx', true],
    ['tacosdemo.mx', false],
    ['robado.example', false],
    ['perdido.example', false],
    ['faketavrix.mx', false],
    ['ladron.example/.tavrix.mx', false],
  ]
  for (const [host, permitida] of casos) {
    expect(
      await valor(servidor.base, 'select auth_hooks.redireccion_permitida($1, $2)', [host, admin.id]),
      host,
    ).toBe(permitida)
  }
})

test('the keys to an account never reach a domain of a restaurant that is not its own', async () => {
  // Three accounts without a restaurant that are told apart by later rows: `comensal` becomes a
  // customer of `demo`, `operador` a platform admin and a customer as well, and `visitante` gets
  // nothing more.
  const [comensal, visitante, operador] = [cuenta(null), cuenta(null), cuenta(null)]
  const ids = [comensal.id, visitante.id, operador.id]
  const nueva = cuenta(null)
  await servidor.base.transaccion(async (tx) => {
    // This account has no confirmed address and no customer row; the host in its metadata is what
    // ties it to `otro`.
    await tx.consultar(
      `insert into auth.users (id, raw_app_meta_data) values ($1, '{"sitio": "otro.example"}')`,
      [nueva.id],
    )
    // Confirmed addresses, unlike those of the seeded accounts. Otherwise a refusal for
    // `visitante` could come from the missing confirmation and not from its having no restaurant.
    await tx.consultar('insert into auth.users (id, email_confirmed_at) select unnest($1::uuid[]), now()', [
      ids,
    ])
    await tx.consultar('insert into public.platform_admins (user_id) values ($1)', [operador.id])
    // `ajeno` and `operador` are made customers of `demo` too, so that their refusals there show
    // that a customer row does not help staff of another restaurant or the platform's own people.
    for (const { id } of [comensal, ajeno, operador]) {
      await tx.consultar(
        `insert into public.customers (company_id, user_id, name, phone) values ($1, $2, 'Ana', '5512345678')`,
        [demo, id],
      )
    }
  })
  const casos: [quien: string, Cuenta, enDemo: boolean, enOtro: boolean][] = [
    ['staff', admin, true, false],
    ['staff that eats elsewhere', ajeno, false, true],
    ['a customer', comensal, true, false],
    ['an account of no restaurant', visitante, false, false],
    ['one that has yet to confirm its address', cliente, false, false],
    ['one that has just signed up at a restaurant’s site', nueva, false, true],
    ['the platform’s own people', operador, false, false],
  ]
  // The rest element gathers the two booleans into an array in the order in which `hallado` asks,
  // first the host of `demo` and then that of `otro`.
  for (const [quien, { id }, ...esperado] of casos) {
    const permitida = (host: string) =>
      valor(servidor.base, 'select auth_hooks.redireccion_permitida($1, $2)', [host, id])
    const hallado = [await permitida('www.tacosdemo.mx'), await permitida('otro.example')]
    expect(hallado, quien).toEqual(esperado)
    // A subdomain of the platform is open to all of these accounts, even those that got two
    // refusals above, except the platform admin.
    expect(await permitida('otro.tavrix.mx'), quien).toBe(id !== operador.id)
  }

  // Nor does a letter speak for one, except to its guests.
  const [{ name } = { name: '' }] = await servidor.base.consultar<{ name: string }>(
    'select name from companies where id = $1',
    [demo],
  )
  // Gives `demo` one order on each of the five days before today, in a branch opened for this
  // purpose. The `with` is needed because the sales rows take the id that the insert of the branch
  // returns.
  await servidor.base.consultar(
    `with abierta as (insert into branches (company_id, name, slug) values ($1, 'Letras', 'letras') returning id)
     insert into privado.ventas_diarias (branch_id, dia, pedidos, venta)
     select id, current_date - n, 1, 100 from abierta, generate_series(1, 5) n`,
    [demo],
  )
  const habla = ({ id }: Cuenta, host: string) =>
    valor(servidor.base, 'select auth_hooks.restaurante_de($1, $2)', [host, id])
  // The plain platform host names no restaurant, so the name must come from the account's customer
  // row. The loop below shows the reverse: the restaurant's own subdomain is not enough for an
  // account that is staff, a stranger or a platform admin.
  expect(await habla(comensal, 'tavrix.mx')).toBe(name)
  expect(await habla(comensal, 'demo.localhost:4800')).toBe(name)
  for (const otra of [admin, visitante, operador]) expect(await habla(otra, 'demo.tavrix.mx')).toBeNull()
  // Whoever opens one today chooses what it is called, and to whom its first letters go.
  await servidor.base.consultar('update companies set created_at = now() where id = $1', [demo])
  expect(await habla(comensal, 'tavrix.mx')).toBeNull()
  // The branch served this test alone, and the tests below share the same tables.
  await servidor.base.ejecutar(`delete from branches where slug = 'letras'`)
})

test('no letters make a restaurant’s name look like the platform’s', async () => {
  // Foreign scripts and accents are fine in themselves: `Kapıcı` passes with the same dotless ı
  // that gets `Tavrıx` refused. What counts is whether the whole reads like a reserved word, also
  // with spaces in between.
  const casos: [nombre: string, permitido: boolean][] = [
    ['Fonda “Doña Ñandú” & Cía. №1 🌮', true],
    ['Phở Sài Gòn', true],
    ['Pierogi z Łodzi', true],
    ['Ramen 一番・ラーメン', true],
    ['김치 Casa Kim', true],
    ['佐々木 Sushi', true],
    ['Kapıcı Döner', true],
    ['Tavrłx', false],
    ['Tavr 丨 x', false],
    ['Tavríメ', false],
    ['Tɑvrix Soporte', false],
    ['Ṭavriẍ Soporte', false],
    ['Tavr丨x', false],
    ['Tavrıx', false],
    ['Admınıstración', false],
  ]
  for (const [nombre, permitido] of casos) {
    // The function answers with an objection, and null means that it has none; any other answer
    // counts as a refusal.
    const reparo = await valor(servidor.base, 'select privado.reparo_al_nombre($1)', [nombre])
    expect(reparo === null, nombre).toBe(permitido)
  }
})

test('the database’s places for staff are for those who have a post', async () => {
  // `pantalla` will have a profile and a row as a kitchen screen but no role, `sinRol` a profile
  // and a role that stands for none, and `operador` no profile from here.
  const [operador, pantalla, sinRol] = [cuenta(null), cuenta(null), cuenta(null)]
  const ids = [operador.id, pantalla.id, sinRol.id]
  await servidor.base.transaccion(async (tx) => {
    await tx.consultar('insert into auth.users (id) select unnest($1::uuid[])', [ids])
    // The upsert gives the same result whether or not the account already has a profile by now.
    await tx.consultar(
      `insert into public.profiles (user_id, company_id) select unnest($1::uuid[]), $2
       on conflict (user_id) do update set company_id = excluded.company_id`,
      [[pantalla.id, sinRol.id], demo],
    )
    await tx.consultar(`insert into public.user_roles values ($1, $2, 'sin_rol')`, [sinRol.id, demo])
    await tx.consultar('insert into public.platform_admins (user_id) values ($1)', [operador.id])
    await tx.consultar('insert into public.pantallas_cocina (user_id) values ($1)', [pantalla.id])
  })
  // The answer is the id of the team whose place the account may take: the restaurant for its
  // staff and its kitchen screens, and for a platform admin its own id. A profile with the role
  // `sin_rol` leads to null, as does having no profile.
  const casos: [Cuenta, string | null][] = [
    [admin, demo],
    [pantalla, demo],
    [operador, operador.id],
    [sinRol, null],
    [cliente, null],
  ]
  for (const [{ id }, equipo] of casos) {
    expect(await valor(servidor.base, 'select auth_hooks.equipo($1)', [id]), id).toBe(equipo)
  }
})

test('saving the texts keeps the published site and the order of keys', async () => {
  // The result is compared as text, because comparing parsed objects would not notice keys that
  // changed places.
  const guardar = (quien: Cuenta, contenido: unknown) =>
    como(quien, (tx) =>
      valor(tx, 'select public.update_company_content(p_content => $1)::text', [JSON.stringify(contenido)]),
    )
  expect(await guardar(coAdmin, { seo: {}, sitio: 'inventado', faq: [] })).toBe('{"seo":{},"faq":[]}')
  // `z` stands before `a` on purpose: a `jsonb` column would give them back as `a`, `z`. The next
  // save must also keep the spaces inside `sitio`, while the `sitio` that was sent along is
  // dropped.
  await servidor.base.consultar(`update public.company_content set content = '{"sitio": {"z": 1, "a": 2}}'`)
  expect(await guardar(admin, { sitio: { viejo: true }, hero: { title: 'Ñ "1"' } })).toBe(
    '{"hero":{"title":"Ñ \\"1\\""},"sitio":{"z": 1, "a": 2}}',
  )
  await expect(guardar(cocinero, {})).rejects.toMatchObject({ code: 'P0001' })
  await expect(guardar(cliente, {})).rejects.toMatchObject({ code: 'P0001' })
  // An empty array is valid JSON, so this is refused for not being an object.
  await expect(guardar(admin, [])).rejects.toMatchObject({ code: 'P0001' })

  // The second argument is the content that the editor had in front of it when he began, so that a
  // save over somebody else's newer texts can be told.
  const sobre = (visto: unknown) =>
    como(admin, (tx) =>
      valor(tx, `select public.update_company_content('{"faq": []}', $1)::text`, [JSON.stringify(visto)]),
    )
  // The stored `hero` has a title by now, so having seen an empty one means that another save came
  // in between.
  await expect(sobre({ hero: {} })).rejects.toThrow('Alguien más acaba de guardar')
  // Browsers send the same again by themselves when the answer gets lost: it was nobody else.
  for (const _ of ['sent', 'repeated']) {
    // `sitio` differs from the stored one and is still no conflict, so the published site is not
    // compared. In the second round the texts seen are out of date because of the first, and it
    // passes because the content it would write is already there.
    expect(await sobre({ sitio: { viejo: true }, hero: { title: 'Ñ "1"' } })).toBe(
      '{"faq":[],"sitio":{"z": 1, "a": 2}}',
    )
  }
})

test('the first-run wizard and the console know who asks', async () => {
  const estado = (quien: Cuenta) => como(quien, (tx) => valor(tx, 'select public.onboarding_estado()'))
  expect(await estado(admin)).toMatchObject({ company_id: demo, es_admin: true, completado: false })
  expect(await estado(cocinero)).toMatchObject({ es_admin: false })
  expect(await estado(cliente)).toBeNull()

  const guardar = (quien: Cuenta, paso: string, completar = false) =>
    como(quien, (tx) => tx.consultar('select public.onboarding_guardar($1, true, $2)', [paso, completar]))
  // Three saves that build on each other: `paso` is the last one saved, `hechos` gathers one entry
  // per step, and `completado` stays true although the third save does not ask for it.
  await guardar(admin, 'menu')
  await guardar(admin, 'listo', true)
  await guardar(admin, 'negocio')
  expect(await estado(admin)).toMatchObject({
    completado: true,
    onboarding: {
      paso: 'negocio',
      hechos: { menu: expect.any(String), listo: expect.any(String), negocio: expect.any(String) },
    },
  })
  // The two refusals share a code but not a cause: first a step that does not exist, then an
  // account that is not the admin.
  await expect(guardar(admin, 'postre')).rejects.toMatchObject({ code: 'P0001' })
  await expect(guardar(coAdmin, 'menu')).rejects.toMatchObject({ code: 'P0001' })

  const esOperador = () => como(cliente, (tx) => valor(tx, 'select public.is_platform_admin()'))
  expect(await esOperador()).toBe(false)
  // `cliente` stays a platform admin from here on, and the tests below use it in that state.
  await servidor.base.consultar('insert into public.platform_admins (user_id) values ($1)', [cliente.id])
  expect(await esOperador()).toBe(true)
})

test('the public sees how a branch sells, and only the staff its printer', async () => {
  // Without a `where` this reaches the settings of both restaurants, so a null further down means
  // that the printer was hidden and not that there was none.
  await servidor.base.consultar(`update privado.business_settings set comandera_host = '192.168.1.9'`)
  // The query has no `where`, so the rows that come back are those the database lets this asker
  // see. `visita` names the restaurant for those who do not work there.
  const leer = (quien: Cuenta | null, visita?: string) =>
    como(
      quien,
      (tx) => tx.consultar('select web_enabled, comandera_host from public.business_settings'),
      visita,
    )
  const sinImpresora = [{ web_enabled: true, comandera_host: null }]
  expect(await leer(null, demo)).toEqual(sinImpresora)
  expect(await leer(cliente, demo)).toEqual(sinImpresora)
  expect(await leer(ajeno, demo)).toEqual(sinImpresora)
  expect(await leer(cocinero)).toEqual([{ web_enabled: true, comandera_host: '192.168.1.9' }])
  // Without a visited restaurant `ajeno` is left with its own, which was seeded without a branch.
  expect(await leer(ajeno)).toEqual([])

  const encender = (quien: Cuenta) =>
    como(quien, (tx) => tx.consultar('update public.business_settings set web_enabled = true returning id'))
  // A refused update shows as no rows and not as an error, hence the `returning`: without it both
  // calls would look alike.
  expect(await encender(coAdmin)).toEqual([])
  expect(await encender(admin)).toHaveLength(1)
})

test('a checklist is finished by its worker and approved by the admin alone', async () => {
  // The template asks for the approval of a supervisor, which is why its worker cannot go straight
  // to `completed`.
  const plantilla = await como(admin, async (tx) => {
    const area = await valor(tx, `insert into public.checklist_areas (name) values ('Cocina') returning id`)
    return valor(
      tx,
      `insert into public.checklist_templates (area_id, name, requires_supervisor_approval)
       values ($1, 'Apertura', true) returning id`,
      [area],
    )
  })
  const asignar = (quien: Cuenta) =>
    como(quien, (tx) =>
      valor(
        tx,
        `insert into public.checklist_assignments (template_id, assigned_to, branch_id, due_date)
         values ($1, $2, $3, '2027-01-01') returning id`,
        [plantilla, cocinero.id, centro],
      ),
    )
  // No `where` here either: a single assignment exists, and the row rules decide whether it is
  // reached. In PostgreSQL a row that may not be touched is skipped and gives an empty list, while
  // a new state that is not allowed raises 42501. The steps below expect both.
  const pasarA = (quien: Cuenta, estado: string) =>
    como(quien, (tx) =>
      tx.consultar('update public.checklist_assignments set status = $1 returning status', [estado]),
    )
  const negado = { code: '42501' }

  await expect(asignar(coAdmin)).rejects.toMatchObject(negado)
  await expect(asignar(ajeno)).rejects.toMatchObject(negado)
  await asignar(admin)
  expect(await pasarA(ajeno, 'cancelled')).toEqual([])
  expect(await pasarA(cocinero, 'in_progress')).toHaveLength(1)
  await expect(pasarA(cocinero, 'completed')).rejects.toMatchObject(negado)
  expect(await pasarA(cocinero, 'pending_approval')).toHaveLength(1)
  // Once handed in, the checklist is out of its worker's reach, so he cannot take it back while it
  // waits.
  expect(await pasarA(cocinero, 'in_progress')).toEqual([])
  expect(await pasarA(coAdmin, 'completed')).toEqual([])
  expect(await pasarA(admin, 'completed')).toHaveLength(1)
})

test('an AI draft names only its own files and is moved on by the generator', async () => {
  const crear = (quien: Cuenta) =>
    como(quien, (tx) => valor(tx, 'insert into public.sitio_ia_borradores default values returning id'))
  // The id is needed first, because the paths of the files must contain it: restaurant, then
  // draft, then file name.
  const id = await crear(coAdmin)
  await expect(crear(cocinero)).rejects.toMatchObject({ code: '42501' })
  const cambiar = (cambio: string) =>
    como(coAdmin, (tx) => tx.consultar(`update public.sitio_ia_borradores set ${cambio} returning id`))
  expect(await cambiar(`archivos = '[{"ruta": "${demo}/${id}/logo.png"}]'`)).toHaveLength(1)
  // 23514 is PostgreSQL's code for a failed check constraint. The path has the right draft but the
  // wrong restaurant.
  await expect(cambiar(`archivos = '[{"ruta": "${otro}/${id}/logo.png"}]'`)).rejects.toMatchObject({
    code: '23514',
  })
  await expect(cambiar(`estado = 'publicado'`)).rejects.toMatchObject({ code: 'P0001' })
})

test('a file goes only where its owner may write', async () => {
  // The first folder must be the account's own restaurant, and in `avatars` the second one the
  // account itself. Beyond that the bucket decides: a cook may add checklist evidence but no
  // product images or expense evidence.
  const casos: [Cuenta, string, string, boolean][] = [
    [cocinero, 'avatars', `${demo}/${cocinero.id}/avatar-1.png`, true],
    [cocinero, 'avatars', `${demo}/${admin.id}/avatar-1.png`, false],
    [cocinero, 'checklist-evidence', `${demo}/checklists/x/1_0.jpg`, true],
    [cocinero, 'product-images', `${demo}/productos/1.jpg`, false],
    [cocinero, 'expense-evidence', `${demo}/gastos/1.jpg`, false],
    [coAdmin, 'product-images', `${demo}/productos/1.jpg`, true],
    [ajeno, 'company-assets', `${demo}/branding/logo-1.png`, false],
    [cliente, 'avatars', `${demo}/${cliente.id}/avatar-1.png`, false],
  ]
  for (const [quien, cubo, nombre, permitido] of casos) {
    // Adds the row that describes the file, without any contents. An insert without `returning`
    // gives no rows, so success is an empty list.
    const subida = como(quien, (tx) =>
      tx.consultar('insert into storage.objects (bucket_id, name) values ($1, $2)', [cubo, nombre]),
    )
    await (permitido
      ? expect(subida, nombre).resolves.toEqual([])
      : expect(subida, nombre).rejects.toMatchObject({ code: '42501' }))
  }
})

test('signed out, staff tables are an error and visits are counted for the visited restaurant alone', async () => {
  for (const tabla of [
    'checklist_assignments',
    'repair_tickets',
    'company_integrations',
    'sitio_versiones',
  ]) {
    // An error and not an empty list: the role may not read the table at all, where row rules
    // alone would just have hidden the rows.
    await expect(como(null, (tx) => tx.consultar(`select from public.${tabla}`), demo)).rejects.toMatchObject(
      {
        code: '42501',
      },
    )
  }
  // `empresa` goes into the row while the visited restaurant stays `demo`, so asking for `otro`
  // makes the two disagree. All the events of a call go in with one statement.
  const visitar = (empresa: string, veces = 1) =>
    como(
      null,
      (tx) =>
        tx.consultar(
          `insert into public.site_events (company_id, visitor_id, session_id, event)
           select $1, 'v', 's', 'purchase' from generate_series(1, $2::int)`,
          [empresa, veces],
        ),
      demo,
    )
  // Nine events of 200, 400 and so on up to 1800 days ago. One is left after the periodic tasks,
  // so the limit lies between 200 and 400 days.
  await servidor.base.consultar(
    `insert into site_events (company_id, created_at, visitor_id, session_id, event)
     select $1, now() - n * interval '200 days', 'de antes', 's', 'page_view' from generate_series(1, 9) n`,
    [demo],
  )
  expect(await servidor.base.consultar('select privado.tareas_periodicas()')).toEqual([])
  const quedan = await servidor.base.consultar(`select from site_events where visitor_id = 'de antes'`)
  expect(quedan).toHaveLength(1)
  await visitar(demo)
  await expect(visitar(otro)).rejects.toMatchObject({ code: '42501' })

  const demasiados = { message: 'Demasiados eventos de una visita' }
  // 21 events at once are refused, 20 are not. The refused statement leaves nothing behind, so the
  // visit has 1 event before the loop and 1 + 14 × 20 = 281 after it; the next 20 would make 301
  // and are refused.
  await expect(visitar(demo, 21)).rejects.toMatchObject(demasiados)
  for (let vez = 0; vez < 14; vez++) await visitar(demo, 20)
  await expect(visitar(demo, 20)).rejects.toMatchObject(demasiados)
})
