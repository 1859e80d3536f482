import { createHash, randomUUID } from 'node:crypto'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { abrirTaqueria, casa, type Taqueria } from './taqueria.ts'

// What people of the house, and callers from the street, can reach with requests that no screen sends.

let taqueria: Taqueria
beforeAll(async () => {
  taqueria = await abrirTaqueria()
})
afterAll(() => taqueria.cerrar())

const clienteDe = async (quien: keyof Taqueria['cuentas']) =>
  taqueria.servidor.cliente(await taqueria.servidor.token(taqueria.cuentas[quien]))

test('wrong PINs count also when the caller wants only the right one answered', async () => {
  const cliente = await clienteDe('mesero')
  const adivinar = (p_pin: string) =>
    cliente.rpc('check_void_pin', { p_pin, p_branch: casa.centro }).is('valor', true).single()
  for (let pin = 100_000; pin < 100_010; pin++) await adivinar(`${pin}`)
  expect((await adivinar(casa.pin)).data).toBeNull()
})

describe('what was sold without network', () => {
  const vender = (items: object[], mas: object = {}) =>
    taqueria.llamar<{ order_id: string }>('mesero', 'crear_pedido_local', {
      p_branch_id: casa.centro,
      p_tipo: 'para_llevar',
      p_items: items,
      p_clave: randomUUID(),
      p_offline: true,
      ...mas,
    })

  test('comes before a manager when the menu would not have sold it so, whatever the device has noted', async () => {
    const { base } = taqueria.servidor
    const [promo] = await base.consultar<{ id: string }>(
      `insert into promotions (company_id, name, price) values ($1, 'Dos aguas', 50) returning id`,
      [casa.empresa],
    )
    await base.consultar(
      `insert into promotion_items (company_id, promotion_id, category_id, quantity) values ($1, $2, $3, 2)`,
      [casa.empresa, promo?.id, casa.bebidas],
    )
    const enPromo = (product_id: string) => ({
      product_id,
      quantity: 1,
      promo_id: promo?.id,
      promo_grupo: 'a',
    })
    const p_batch_id = randomUUID()
    const anotarNada = (p_op_id: unknown) =>
      taqueria.llamar('mesero', 'registrar_conflicto_sync', {
        p_op_id,
        p_tipo: 'precio',
        p_payload: {},
        p_error: 'Nada',
        p_branch: casa.centro,
      })
    await anotarNada(p_batch_id)
    await vender([enPromo(casa.agua), enPromo(casa.agua)])
    // By its key or by the name that the kitchen reads, a dish has a price: less than that is a discount like any other.
    const conPin = async (items: object[]) => {
      await expect(vender(items)).rejects.toThrow('autoriza un encargado')
      await taqueria.llamar('mesero', 'check_void_pin', { p_pin: casa.pin, p_branch: casa.centro })
      return await vender(items)
    }
    const regalados = [
      await conPin([{ product_id: randomUUID(), nombre: 'Ta\u200bco', quantity: 9, precio_cliente: 0 }]),
      await conPin(Array(9).fill(enPromo(casa.torta))),
      await vender([{ product_id: casa.taco, quantity: 1, precio_cliente: 81 }], { p_batch_id }),
      await conPin([{ product_id: casa.agua, quantity: 1, precio_cliente: 40, nombre: 'Torta  (Pierna)' }]),
    ]
    // One that was switched off while the till had no network holds up no sale: guests have eaten and paid.
    await base.consultar('update promotions set is_active = false where id = $1', [promo?.id])
    regalados.push(await vender([enPromo(casa.agua), enPromo(casa.agua)]))
    // Nor does one that has another name since.
    await base.consultar(`update promotions set is_active = true, name = 'Dos bebidas' where id = $1`, [
      promo?.id,
    ])
    regalados.push(await vender([0, 1].map(() => ({ ...enPromo(casa.agua), nombre: 'Agua (Dos aguas)' }))))
    // Nor does anybody write over them: managers read their keys.
    for (const { op_id } of await base.consultar<{ op_id: string }>(
      `select op_id from conflictos_sync where tipo = 'precio'`,
    ))
      await anotarNada(op_id)
    const notas = await base.consultar(
      `select error, payload ->> 'order_id' as pedido, (payload ->> 'menu')::numeric::int as menu from conflictos_sync
       where payload ? 'order_id' order by created_at`,
    )
    expect(notas).toEqual([
      { error: expect.stringContaining('no está en el menú'), pedido: regalados[0]?.order_id, menu: 900 },
      { error: expect.stringContaining('está incompleta'), pedido: regalados[1]?.order_id, menu: 810 },
      { error: expect.stringContaining('precios'), pedido: regalados[2]?.order_id, menu: 100 },
      { error: expect.stringContaining('no está en el menú'), pedido: regalados[3]?.order_id, menu: 120 },
      { error: expect.stringContaining('no está disponible'), pedido: regalados[4]?.order_id, menu: 80 },
      { error: expect.stringContaining('no está en el menú'), pedido: regalados[5]?.order_id, menu: 50 },
    ])
  })

  test('in a promotion that is over by now is looked at, once for all of a shift', async () => {
    const horas = 12 - new Date().getUTCHours()
    // Where it is noon, so that breakfast is over and a sale of three hours ago still one of today.
    await taqueria.servidor.base.ejecutar(`
      update branches set timezone = 'Etc/GMT${horas > 0 ? '-' : '+'}${Math.abs(horas)}' where id = '${casa.centro}';
      with promo as (
        insert into promotions (company_id, name, price, valid_from_time, valid_until_time)
        values ('${casa.empresa}', 'Desayuno', 1, '08:30', '10:30') returning company_id, id
      )
      insert into promotion_items (company_id, promotion_id, category_id) select company_id, id, '${casa.platos}' from promo`)
    const { data } = await (await clienteDe('mesero')).from('promotions').select('id').eq('name', 'Desayuno')
    const desayuno = { product_id: casa.taco, quantity: 1, promo_id: data?.[0]?.id, promo_grupo: 'a' }
    const p_creado_en = new Date(Date.now() - 3 * 3_600_000).toISOString()
    // A note of the device's own, which would settle itself later, does not pass for the one that was written.
    await taqueria.llamar('mesero', 'registrar_conflicto_sync', {
      p_op_id: randomUUID(),
      p_tipo: 'precio',
      p_payload: {},
      p_error:
        'Se vendió sin internet y subió después, revisa a qué hora fue: La promoción "Desayuno" no está disponible ahora',
      p_branch: casa.centro,
    })
    const primero = await vender([desayuno], { p_creado_en })
    await vender([desayuno], { p_creado_en })
    expect(
      await taqueria.servidor.base.consultar(
        `select payload ->> 'order_id' as pedido, payload ->> 'menu' as menu from conflictos_sync
         where error like '%Desayuno%' and tipo = 'precio'`,
      ),
    ).toEqual([{ pedido: primero.order_id, menu: '200.00' }])
  })

  test('below the menu’s prices is not lowered again as if it had the full one', async () => {
    const { order_id } = await vender([{ product_id: casa.taco, quantity: 1, precio_cliente: 85 }])
    const p_session_id = await taqueria.abrirCaja('otroCajero')
    const cobrar = (p_descuento: number) =>
      taqueria.llamar('otroCajero', 'cobrar_cuenta', {
        p_order_ids: [order_id],
        p_pagos: [{ metodo: 'efectivo', monto: 85 - p_descuento }],
        p_session_id,
        p_clave: randomUUID(),
        p_descuento,
      })
    await expect(cobrar(6)).rejects.toThrow('autoriza un encargado')
    await cobrar(5)
  })

  test('is looked at as well when its delivery cost another fee', async () => {
    const llevar = (p_envio: number) =>
      vender([{ product_id: casa.taco, quantity: 1, precio_cliente: 100 }], { p_tipo: 'domicilio', p_envio })
    await llevar(40)
    const { order_id } = await llevar(0)
    expect(
      await taqueria.servidor.base.consultar(
        `select payload ->> 'order_id' as pedido from conflictos_sync where error like '%envío%'`,
      ),
    ).toEqual([{ pedido: order_id }])
  })

  test('is alone in being dated by its device', async () => {
    const { order_id } = await vender([{ product_id: casa.taco, quantity: 1 }], {
      p_offline: false,
      p_creado_en: new Date(Date.now() - 3 * 86_400_000).toISOString(),
    })
    expect(
      await taqueria.servidor.base.consultar(
        `select created_at > now() - interval '1 minute' as de_hoy from orders where id = $1`,
        [order_id],
      ),
    ).toEqual([{ de_hoy: true }])
  })

  test('has a price', async () => {
    const sinPrecio = { product_id: randomUUID(), nombre: 'Taco', quantity: 1, precio_cliente: 'NaN' }
    await expect(vender([sinPrecio])).rejects.toMatchObject({ code: '23514' })
  })
})

test('every amount can be added up, every date counts in some month, and every text that is told to listeners has an end', async () => {
  const sinGuardia = await taqueria.servidor.base.consultar(`
    select c.relname, a.attname from pg_class c join pg_attribute a on a.attrelid = c.oid and a.attnum > 0
    where c.relnamespace in ('public'::regnamespace, 'privado'::regnamespace) and c.relkind = 'r'
      and (a.atttypid in ('numeric'::regtype, 'float8'::regtype, 'date'::regtype) or a.atttypid in ('text'::regtype, 'jsonb'::regtype) and exists (
        select from pg_publication_tables where pubname = 'supabase_realtime' and tablename = c.relname))
      and not exists (select from pg_constraint k where k.conrelid = c.oid and a.attnum = any (k.conkey)
        and k.conname in ('numeros_finitos', 'textos_acotados', 'fechas_posibles'))`)
  // A migration that makes a table ends with `select privado.acotar_tablas()`.
  expect(sinGuardia).toEqual([])
})

test('what has run out is not sold at the price that it had', async () => {
  const { base } = taqueria.servidor
  await base.consultar('update product_proteins set is_active = false where id = $1', [casa.pierna])
  const pedido = {
    p_branch_id: casa.centro,
    p_tipo: 'para_llevar',
    p_items: [{ product_id: casa.torta, quantity: 1, protein_id: casa.pierna }],
    p_clave: randomUUID(),
  }
  await expect(taqueria.llamar('mesero', 'crear_pedido_local', pedido)).rejects.toThrow('menú')
})

test('nobody hides what tells of fraud under notes of his own, nor fills the disk with them', async () => {
  const avisar = (letras: number) =>
    taqueria.llamar('mesero', 'registrar_conflicto_sync', {
      p_op_id: randomUUID(),
      p_tipo: 'retiro',
      p_payload: { motivo: 'x'.repeat(letras) },
      p_error: 'x'.repeat(90_000),
      p_branch: casa.centro,
    })
  await expect(avisar(1_800_000)).rejects.toThrow('demasiados avisos')
  const avisos = await Promise.allSettled(Array.from({ length: 40 }, () => avisar(90_000)))
  expect(avisos.filter(({ status }) => status === 'fulfilled')).toHaveLength(21)
  const { data } = await (await clienteDe('encargado')).from('conflictos_sync').select()
  expect(JSON.stringify(data).length).toBeLessThan(2_100_000)
})

test('photos that anybody of the staff may store have an end, also by a link that was made before', async () => {
  const fotos = (await clienteDe('cocinero')).storage.from('checklist-evidence')
  const subir = (nombre: string) =>
    fotos.upload(`${casa.empresa}/checklists/${nombre}.jpg`, 'GIF8'.repeat(1250), {
      contentType: 'image/jpeg',
    })
  const { data: enlace } = await fotos.createSignedUploadUrl(`${casa.empresa}/checklists/enlace.jpg`)
  expect((await subir('una')).error).toBeNull()
  await taqueria.servidor.base.ejecutar(
    `update privado.intentos set veces = 999_997 where clave like 'archivos%'`,
  )
  const foto = new Blob(['GIF8'.repeat(1250)], { type: 'image/jpeg' })
  const porEnlace = await fotos.uploadToSignedUrl(enlace?.path ?? '', enlace?.token ?? '', foto)
  for (const { error } of [await subir('otra'), porEnlace]) {
    expect(error).toMatchObject({ message: expect.stringContaining('demasiados archivos') })
  }
})

test('an ended restaurant hires, writes and shows nothing any more, and keeps its receipts', async () => {
  const admin = await clienteDe('admin')
  const ponerEstado = (estado: string) =>
    taqueria.servidor.base.consultar('update companies set status = $1 where id = $2', [estado, casa.empresa])
  const gif = new Blob(['GIF8'], { type: 'image/gif' })
  const recibo = new Blob(['%PDF'], { type: 'application/pdf' })
  const borrador = [`${casa.empresa}/foto.png`, 'GIF8', { contentType: 'image/png' }] as const
  await admin.storage.from('sitio-ia').upload(...borrador)
  await ponerEstado('cancelled')
  const negadas = [
    await admin.rpc('equipo_permitir_alta', { p_branch: casa.centro }),
    await admin.rpc('push_permitir', { p_branch: casa.centro }),
    await admin.storage.from('company-assets').upload(`${casa.empresa}/logo.gif`, gif),
    await admin.storage
      .from('sitio-ia')
      .move(borrador[0], borrador[0], { destinationBucket: 'company-assets' }),
  ]
  for (const { error } of negadas) expect(error?.message).toContain('ya no está activo')
  const { error } = await admin.storage
    .from('expense-evidence')
    .upload(`${casa.empresa}/gastos/luz.pdf`, recibo)
  await ponerEstado('active')
  expect(error).toBeNull()
})

test('nor does a restaurant that somebody has just signed up fill the disk of all, or ask for everybody’s account', async () => {
  const admin = await clienteDe('admin')
  const fotos = admin.storage.from('product-images')
  const subir = async (nombre: string) =>
    (await fotos.upload(`${casa.empresa}/${nombre}.png`, 'GIF8'.repeat(1250), { contentType: 'image/png' }))
      .error
  const gastar = (clave: string, kilos: number) =>
    taqueria.servidor.base.consultar(
      `insert into privado.intentos (clave, veces) values ($1, $2)
       on conflict (clave) do update set veces = excluded.veces`,
      [clave, kilos],
    )
  // What others have used up takes nothing from what a restaurant needs to begin with.
  await gastar('archivos de nuevas', 20_000_000)
  await gastar(`archivos de nueva ${casa.empresa}`, 0)
  expect(await subir('una')).toBeNull()
  await gastar(`archivos de nueva ${casa.empresa}`, 30_000)
  expect(await subir('dos')).toMatchObject({ message: expect.stringContaining('demasiados archivos') })
  await gastar('archivos de nuevas', 0)
  await gastar(`archivos de ${casa.empresa}`, 3_000_000)
  expect(await subir('tres')).toMatchObject({ message: expect.stringContaining('demasiados archivos') })
  await gastar(`archivos de ${casa.empresa}`, 0)
  expect(await subir('cuatro')).toBeNull()

  const contratar = async () => (await admin.rpc('equipo_permitir_alta', { p_branch: casa.centro })).error
  await gastar('altas de nuevas', 1000)
  expect(await contratar()).toBeNull()
  await gastar(`altas de nueva ${casa.empresa}`, 25)
  expect(await contratar()).toMatchObject({ message: expect.stringContaining('muchas personas') })
})

test('slow questions about one restaurant, from wherever they come, keep no other from what functions do', async () => {
  const { url, base } = taqueria.servidor
  const pedir = (funcion: string, direccion: string, cuerpo: object) =>
    fetch(`${url}/functions/v1/${funcion}`, {
      method: 'POST',
      headers: { 'x-forwarded-for': direccion },
      body: JSON.stringify(cuerpo),
    })
  const cotizar = (_: unknown, visitante = 0) =>
    pedir(`public-menu?action=cotizar&company=${casa.empresa}`, `203.0.113.${visitante}`, {
      order_type: 'pickup',
      items: [{ product_id: casa.taco, quantity: 1 }],
    })
  const cocina = { company: casa.empresa, branch: randomUUID(), codigo: '1' }
  const entrarEnCocina = () => pedir('kitchen-auth', '203.0.113.71', cocina)
  // Both functions start before: on a busy machine that takes longer than the database lets the questions wait.
  expect((await cotizar(null)).status).toBe(200)
  expect((await entrarEnCocina()).status).toBe(403)
  const lentas = await base.transaccion(async (tx) => {
    await tx.ejecutar('lock table promotions in access exclusive mode')
    const preguntas = Array.from({ length: 20 }, cotizar)
    const esperan = async () =>
      (await tx.consultar(`select from pg_locks where not granted and relation = 'promotions'::regclass`))
        .length
    await expect.poll(esperan, { timeout: 20_000 }).toBe(4)
    expect((await entrarEnCocina()).status).toBe(403)
    // Half of what the functions have there: nobody takes more than he leaves.
    expect(await esperan()).toBe(4)
    return preguntas
  })
  expect(new Set((await Promise.all(lentas)).map(({ status }) => status))).toEqual(new Set([200]))
})

test('a promotion of a billion dishes is no work for the database', async () => {
  const { base } = taqueria.servidor
  const [promo] = await base.consultar<{ id: string }>(
    `with promo as (insert into promotions (company_id, name) values ($1, 'Todo') returning id, company_id)
     insert into promotion_items (company_id, promotion_id, category_id, quantity)
     select company_id, id, $2, 2e9 from promo returning promotion_id as id`,
    [casa.empresa, casa.bebidas],
  )
  const pedido = {
    p_branch_id: casa.centro,
    p_tipo: 'para_llevar',
    p_items: [{ product_id: casa.agua, quantity: 1, promo_id: promo?.id, promo_grupo: 'a' }],
    p_clave: randomUUID(),
  }
  await expect(taqueria.llamar('mesero', 'crear_pedido_local', pedido)).rejects.toThrow('está incompleta')
})

test('less than none of one dish makes no room for a million of another', async () => {
  const { error } = await taqueria.servidor
    .cliente(taqueria.servidor.claves.servicio)
    .rpc('cotizar_de_fuera', {
      p_company: casa.empresa,
      p_branch: casa.centro,
      p_tipo: 'pickup',
      p_items: [1e6, -1e6].map((quantity) => ({ product_id: casa.taco, quantity })),
    })
  expect(error?.message).toContain('demasiado grande')
})

test('a script that visits as somebody else each time is one address all the same', async () => {
  const { url, claves, base } = taqueria.servidor
  const visitar = async (direccion: string) => {
    const visita = { company_id: casa.empresa, visitor_id: randomUUID(), session_id: 's', event: 'purchase' }
    const { status } = await fetch(`${url}/rest/v1/site_events`, {
      method: 'POST',
      headers: {
        apikey: claves.publica,
        'x-tavrix-empresa': casa.empresa,
        'x-forwarded-for': direccion,
        'content-type': 'application/json',
      },
      body: JSON.stringify(Array(20).fill(visita)),
    })
    return status
  }
  expect(await visitar('203.0.113.40')).toBe(201)
  await base.ejecutar(`update privado.intentos set veces = 4980 where clave like 'visitas%'`)
  expect([await visitar('203.0.113.40'), await visitar('203.0.113.40')]).toEqual([201, 400])
  expect(await visitar('203.0.113.41')).toBe(201)

  // A house has more IPv6 addresses than there are visitors in the world.
  expect(await visitar('2001:db8::1')).toBe(201)
  await base.ejecutar(`update privado.intentos set veces = 5000 where clave like 'visitas%:%'`)
  expect([await visitar('2001:db8::2:0:0:1'), await visitar('2001:db8:0:1::1')]).toEqual([400, 201])
  // Nor is each network of a line somebody else, in whatever is counted.
  await base.ejecutar(`update privado.intentos set veces = 25000 where clave like 'visitas%/48'`)
  expect([await visitar('2001:db8:0:2::1'), await visitar('2001:db8:1::1')]).toEqual([400, 201])
  const sueltas = await base.consultar(
    `select proname from pg_proc where prosrc ~ 'contar_intento[(]((?!interval).)*(visitante|direccion)'
       and proname <> 'contar_de_direccion'`,
  )
  expect(sueltas).toEqual([])
})

test('a branch’s manager sees what was paid there, and not in the other branches', async () => {
  const { base } = taqueria.servidor
  await base.ejecutar(`
    with norte as (
      insert into branches (company_id, name, slug) values ('${casa.empresa}', 'Norte', 'norte') returning id
    ), pedidos as (
      insert into orders (branch_id, order_type, total)
      select id, 'pickup', 7 from norte union all select '${casa.centro}', 'pickup', 8 returning id, total
    ), anulados as (
      insert into voided_order_items (order_id, product_name, quantity, unit_price, subtotal, void_reason)
      select id, 'Taco', 1, total, total, 'Frío' from pedidos
    )
    insert into order_payments (order_id, metodo, monto) select id, 'efectivo', total from pedidos`)
  const leer = async (quien: 'admin' | 'encargado') => {
    const cliente = await clienteDe(quien)
    const pagos = await cliente.from('order_payments').select('monto').lt('monto', 9).order('monto')
    const anulados = await cliente.from('voided_order_items').select('monto:subtotal').order('subtotal')
    return [pagos.data, anulados.data]
  }
  expect(await leer('encargado')).toEqual([[{ monto: 8 }], [{ monto: 8 }]])
  expect(await leer('admin')).toEqual([
    [{ monto: 7 }, { monto: 8 }],
    [{ monto: 7 }, { monto: 8 }],
  ])
})

test('the receipts of a branch are open to who runs it, and not those of the other branches', async () => {
  const { base, claves, cliente } = taqueria.servidor
  const recibos = cliente(claves.servicio).storage.from('expense-evidence')
  const rutas = ['1', '2', '3'].map((nombre) => `${casa.empresa}/gastos/${nombre}.png`)
  for (const ruta of rutas) await recibos.upload(ruta, 'GIF8', { contentType: 'image/png' })
  await base.consultar(
    `with sur as (
       insert into branches (company_id, name, slug) values ($1, 'Sur', 'sur') returning id
     )
     insert into expenses (branch_id, name, amount, expense_date, evidence_url)
     select $2::uuid, 'Gas', 1, now(), $3 union all
     select $2::uuid, 'Luz', 1, now(), 'https://antes.test/storage/v1/object/sign/expense-evidence/' || $4 || '?token=x' union all
     select id, 'Sueldo', 1, now(), $5 from sur`,
    [casa.empresa, casa.centro, ...rutas],
  )
  const ver = async (quien: 'admin' | 'encargado' | 'cajero') => {
    const { data } = await (await clienteDe(quien)).storage
      .from('expense-evidence')
      .createSignedUrls(rutas, 60)
    return data?.map(({ signedUrl }) => Boolean(signedUrl))
  }
  expect([await ver('admin'), await ver('encargado'), await ver('cajero')]).toEqual([
    [true, true, true],
    [true, true, false],
    [false, false, false],
  ])
})

test('nobody gives the dish of another account the name of his own, for a manager to take off in its place', async () => {
  const vender = async (product_id: string, mas: object = {}) =>
    (
      await taqueria.llamar<{ order_id: string }>('mesero', 'crear_pedido_local', {
        p_branch_id: casa.centro,
        p_tipo: 'para_llevar',
        p_items: [{ product_id, quantity: 1, ...mas }],
        p_clave: product_id,
      })
    ).order_id
  const [cara, barata] = [await vender(casa.taco), await vender(casa.agua)]
  const lineas = async () =>
    taqueria.servidor.base.consultar<{ id: string; order_id: string }>(
      'select id, order_id from order_items where order_id = any($1)',
      [[cara, barata]],
    )
  const linea = (await lineas()).find(({ order_id }) => order_id === barata)
  await vender(casa.taco, { id: linea?.id })
  await taqueria.llamar('encargado', 'void_order_item', {
    p_item_id: linea?.id,
    p_pin: casa.pin,
    p_reason: 'Frío',
    p_cantidad: 1,
  })
  expect(await lineas()).toMatchObject([{ order_id: cara }])
})

test('a discount does not pass for loyalty balance, of which nobody had any', async () => {
  const { order_id } = await taqueria.llamar<{ order_id: string }>('cajero', 'crear_pedido_local', {
    p_branch_id: casa.centro,
    p_tipo: 'para_llevar',
    p_items: [{ product_id: casa.taco, quantity: 1 }],
    p_clave: randomUUID(),
    p_descuento: 20,
    p_descuento_tipo: 'percentage',
    p_descuento_motivo: 'Saldo de lealtad',
  })
  expect(
    await taqueria.servidor.base.consultar('select discount_reason from orders where id = $1', [order_id]),
  ).toEqual([{ discount_reason: 'Descuento' }])
})

test('one order does not hold up the branch, nor use up more than its stock can tell', async () => {
  const pedir = (p_items: object[]) =>
    taqueria.llamar('mesero', 'crear_pedido_local', {
      p_branch_id: casa.centro,
      p_tipo: 'para_llevar',
      p_items,
      p_clave: randomUUID(),
    })
  const consumir = (p_items: object[]) =>
    taqueria.llamar('cocinero', 'registrar_consumo_interno', {
      p_branch: casa.centro,
      p_kind: 'personal',
      p_items,
      p_person: 'Ana',
    })
  const tacos = (quantity: number) => ({ product_id: casa.taco, quantity })
  await expect(pedir(Array(1001).fill(tacos(1)))).rejects.toThrow('demasiado grande')
  await expect(pedir([tacos(1e6), tacos(-1e6)])).rejects.toThrow('demasiado grande')
  await expect(consumir(Array(2).fill(tacos(501)))).rejects.toThrow('Revisa las cantidades')
  // Nor do many together, by one person.
  const libro = Array(900).fill({ ...tacos(1), notes: 'x'.repeat(1900) })
  const pedidos = await Promise.allSettled([1, 2, 3, 4].map(() => pedir(libro)))
  expect(pedidos.map(({ status }) => status).sort()).toEqual([
    'fulfilled',
    'fulfilled',
    'rejected',
    'rejected',
  ])
})

test('a kitchen’s tablet that was carried off knows no customers of other days, and no costs', async () => {
  const { base } = taqueria.servidor
  await base.ejecutar(`
    insert into orders (branch_id, order_type, total, status, customer_phone, created_at, paid_at)
    select '${casa.centro}', 'delivery', 1, estado, telefono, now() - creado::interval, now() - cobrado::interval
    from (values ('preparando', '1', '3 days', null), ('pagado', '2', '3 days', '1 hour'),
      ('cancelado', '3', '1 hour', null), ('pagado', '4', '3 days', '2 days'), ('cancelado', '5', '2 days', null)
    ) pedidos (estado, telefono, creado, cobrado);
    insert into order_items (order_id, branch_id, product_name, unit_price, subtotal, created_at)
    select id, branch_id, customer_phone, 1, 1, created_at from orders where customer_phone < '6';
    insert into product_recipes (company_id, product_id, ingredient_id, quantity)
    values ('${casa.empresa}', '${casa.agua}', '${casa.tortilla}', 2)`)
  const leer = async (quien: 'cocinero' | 'cajero') => {
    const cliente = await clienteDe(quien)
    const pedidos = await cliente.from('orders').select('customer_phone').lt('customer_phone', '6')
    const lineas = await cliente.from('order_items').select('product_name').lt('product_name', '6')
    const receta = await cliente.rpc('receta_de_platillo', { p_product: casa.agua })
    return {
      telefonos: pedidos.data?.map(({ customer_phone }) => customer_phone).sort(),
      ventas: lineas.data?.map(({ product_name }) => product_name).sort(),
      costos: (await cliente.from('ingredients').select('cost_per_unit')).data,
      receta: receta.data?.map(({ cantidad }: { cantidad: number }) => cantidad),
    }
  }
  expect(await leer('cocinero')).toEqual({
    telefonos: ['1', '2', '3'],
    ventas: ['1', '2', '3'],
    costos: [],
    receta: [2],
  })
  expect(await leer('cajero')).toEqual({
    telefonos: ['1', '2', '3', '4', '5'],
    ventas: ['1', '2', '3', '4', '5'],
    costos: [],
    receta: [2],
  })
})

test('one stranger who guesses at the kitchen’s code keeps no new tablet out', async () => {
  const { base, claves, cliente } = taqueria.servidor
  await base.consultar('select cocina_guardar_codigo($1, $2, $3)', [casa.empresa, '*', '97531'])
  const abre = async (p_codigo: string, p_direccion: string) => {
    const prueba = { p_company: casa.empresa, p_branch: casa.centro, p_codigo, p_direccion }
    return (await cliente(claves.servicio).rpc('cocina_probar_codigo', prueba)).data?.abre
  }
  const respuestas = new Set<string>()
  for (let codigo = 1000; codigo < 1040; codigo++) respuestas.add(await abre(`${codigo}`, '203.0.113.50'))
  expect([...respuestas]).toEqual(['no', 'manana'])
  expect(await abre('97531', '203.0.113.60')).toBe('si')
})

test('a sale is kept whatever was written on it, and no screen that shows it has to load a book', async () => {
  const libro = 'largo '.repeat(5000)
  const { order_id } = await taqueria.llamar<{ order_id: string }>('cajero', 'crear_pedido_local', {
    p_branch_id: casa.centro,
    p_tipo: 'para_llevar',
    p_items: [{ product_id: casa.taco, quantity: 2, nombre: libro, notes: libro }],
    p_clave: randomUUID(),
    p_notas: libro,
    p_folio_local: libro,
    p_cliente: { nombre: libro, telefono: libro, direccion: libro },
    p_descuento: 10,
    p_descuento_tipo: 'percentage',
    p_descuento_motivo: libro,
    p_offline: true,
  })
  const leer = async () =>
    (
      await taqueria.servidor.base.consultar<{ linea: string; largo: number }>(
        `select i.id as linea, length(to_jsonb(o)::text) + length(to_jsonb(i)::text) as largo
         from orders o join order_items i on i.order_id = o.id where o.id = $1`,
        [order_id],
      )
    )[0]
  const pedido = await leer()
  expect(pedido?.largo).toBeLessThan(15_000)

  await taqueria.llamar('mesero', 'void_order_item', {
    p_item_id: pedido?.linea,
    p_pin: casa.pin,
    p_reason: libro,
    p_cantidad: 1,
  })
  await taqueria.llamar('cajero', 'cobrar_cuenta', {
    p_order_ids: [order_id],
    p_pagos: [{ metodo: 'efectivo', monto: 90 }],
    p_session_id: await taqueria.abrirCaja('cajero'),
    p_clave: randomUUID(),
    p_descuento: 10,
    p_descuento_tipo: 'courtesy',
    p_descuento_motivo: `otro ${libro}`,
  })
  expect((await leer())?.largo).toBeLessThan(15_000)
})

test('what the staff keep about customers and themselves has an end too', async () => {
  const cajero = await clienteDe('cajero')
  for (const campo of ['name', 'phone', 'notes']) {
    const cliente = { name: 'Ana', phone: '5512345678', [campo]: 'x'.repeat(3000) }
    expect((await cajero.from('customers').insert(cliente)).error).toMatchObject({ code: '23514' })
  }
  const { error } = await cajero
    .from('profiles')
    .update({ full_name: 'x'.repeat(3000) })
    .eq('user_id', taqueria.cuentas.cajero)
  expect(error).toMatchObject({ code: '23514' })

  const sucursales = Array.from({ length: 300 }, (_, n) => ({
    company_id: casa.empresa,
    name: `S${n}`,
    slug: `s${n}`,
  }))
  const deMas = await (await clienteDe('admin')).from('branches').insert(sucursales)
  expect(deMas.error?.message).toContain('300 sucursales')

  // Nobody would see the closings of a month any more that do not fit into one answer.
  const caja = await cajero
    .from('cash_register_sessions')
    .update({ notes: 'x'.repeat(3000) })
    .eq('status', 'open')
  expect(caja.error).toMatchObject({ code: '23514' })
})

test('what colleagues earn by every evening is refused, or comes before the managers', async () => {
  const { base } = taqueria.servidor
  await base.ejecutar(`truncate cash_register_sessions, orders, conflictos_sync cascade;
    update club_config set activo = true where company_id = '${casa.empresa}'`)
  const p_session_id = await taqueria.abrirCaja('cajero')
  const pedir = async (quien: 'mesero' | 'cajero', p_items: object[], mas = {}) =>
    taqueria.llamar<{ order_id: string }>(quien, 'crear_pedido_local', {
      p_branch_id: casa.centro,
      p_tipo: 'para_llevar',
      p_items,
      p_clave: randomUUID(),
      ...mas,
    })
  const rebajado = { p_descuento: 20, p_descuento_tipo: 'percentage' }
  const taco = [{ product_id: casa.taco, quantity: 1 }]
  await pedir('cajero', taco, rebajado)
  await expect(pedir('mesero', taco, rebajado)).rejects.toThrow('autoriza un encargado')
  await base.consultar('update product_proteins set is_active = true where id = $1', [casa.pierna])
  const sinProteina = [{ product_id: casa.torta, quantity: 1, notes: 'De pierna' }]
  await expect(pedir('mesero', sinProteina)).rejects.toThrow('Elige la proteína de Torta')
  const pagada = await pedir('mesero', taco, { p_folio_local: '17' })
  expect(
    await base.consultar('select from orders where id = $1 and order_number = $2', [pagada.order_id, '17']),
  ).toEqual([])

  const avisos = async () =>
    (
      await base.consultar<{ error: string }>(
        `select error from conflictos_sync where tipo in ('aviso', 'club') order by created_at`,
      )
    ).map(({ error }) => error)
  // Five strangers are one customer, one of whom tips the cashier with ten times his meal.
  for (const [vez, p_propina] of [0, 0, 0, 1000, 0].entries()) {
    const { order_id } = await pedir('cajero', taco)
    // Some of their orders he has typed into the site, with an account of his own.
    if (vez < 2) await base.consultar(`update orders set source = 'web' where id = $1`, [order_id])
    await taqueria.llamar('cajero', 'cobrar_cuenta', {
      p_order_ids: [order_id],
      p_pagos: [
        { metodo: 'efectivo', monto: 100 },
        { metodo: 'tarjeta', monto: p_propina },
      ],
      p_session_id,
      p_clave: randomUUID(),
      p_propina,
    })
    await taqueria.llamar('cajero', 'caja_ligar_cliente', {
      p_order_ids: [order_id],
      p_phone: '5598765432',
      p_club: true,
    })
  }
  expect(await avisos()).toEqual([
    expect.stringMatching(/^Anotó .*1,000.* de propina/),
    expect.stringMatching(/lleva 4 compras en un día/),
  ])

  // The dish is cheap for as long as friends eat.
  const admin = await clienteDe('admin')
  for (const price of [10, 100]) {
    await admin.from('products').update({ price }).eq('id', casa.taco)
    await pedir('cajero', taco)
  }
  // One with chicken that is dearer from today on was no gift until now, whatever the one with ham costs.
  const [pollo] = await base.consultar<{ id: string }>(
    `insert into product_proteins (company_id, product_id, name, price) values ($1, $2, 'Pollo', 60) returning id`,
    [casa.empresa, casa.torta],
  )
  for (const protein_id of [casa.pierna, pollo?.id])
    await pedir('cajero', [{ product_id: casa.torta, protein_id, quantity: 1 }])
  await admin.from('product_proteins').update({ price: 90 }).eq('id', pollo?.id)
  expect(
    await base.consultar(`select monto::float, motivo from privado.sin_venta where motivo like '%un rato'`),
  ).toEqual([{ monto: 90, motivo: expect.stringMatching(/^Taco costó .*10/) }])
})

test('nobody is called like a colleague, by letters that nobody sees either', async () => {
  const llamarse = async (quien: 'cajero' | 'mesero', full_name: string) =>
    (
      await (
        await clienteDe(quien)
      )
        .from('profiles')
        .update({ full_name })
        .eq('user_id', taqueria.cuentas[quien])
    ).error
  expect(await llamarse('cajero', 'Ana Luz')).toBeNull()
  expect((await llamarse('mesero', 'A\u200bna  luz'))?.message).toContain('ya se llama así')
})

test('what is done once more, or afterwards, is told to the managers', async () => {
  const { servidor, cuentas, llamar } = taqueria
  const { base } = servidor
  await base.ejecutar('truncate cash_register_sessions, orders, conflictos_sync cascade')
  const pedir = (p_clave: string = randomUUID(), p_batch_id: string = randomUUID()) =>
    llamar<{ order_id: string }>('cajero', 'crear_pedido_local', {
      p_branch_id: casa.centro,
      p_tipo: 'domicilio',
      p_items: [{ product_id: casa.taco, quantity: 1 }],
      p_clave,
      p_batch_id,
    })
  const ronda = randomUUID()
  const { order_id } = await pedir(undefined, ronda)

  // Cooked twice, paid once.
  await base.consultar(
    `insert into kitchen_crossed_items (order_item_id, branch_id, crossed_at)
     select id, branch_id, now() - interval '20 minutes' from order_items where batch_id = $1`,
    [ronda],
  )
  await (await clienteDe('mesero')).from('kitchen_crossed_items').delete().eq('branch_id', casa.centro)

  // Who holds the cash would be in no record.
  await base.consultar(
    `with r as (update user_roles set role = 'repartidor' where user_id = any ($1))
     insert into delivery_assignments (company_id, branch_id, order_id, driver_id, status, delivered_at)
     values ($2, $3, $4, ($1::uuid[])[1], 'delivered', now())`,
    [[cuentas.otroCajero, cuentas.cocinero], casa.empresa, casa.centro, order_id],
  )
  const entregas = (await clienteDe('cajero')).from('delivery_assignments')
  for (const cambio of [{ status: 'cancelled' }, { status: 'assigned', driver_id: cuentas.cocinero }])
    await entregas.update(cambio).eq('order_id', order_id).throwOnError()

  // The key of another call passes for that of a charge which has just arrived.
  await base.consultar(
    `update orders set status = 'pagado', paid_at = now() - interval '20 minutes', cash_session_id = $2 where id = $1`,
    [order_id, await taqueria.abrirCaja('cajero')],
  )
  const p_clave = randomUUID()
  await pedir(`${p_clave}/${createHash('md5').update(`{${order_id}}`).digest('hex')}`)
  await llamar('cajero', 'caja_ligar_cliente', { p_order_ids: [order_id], p_phone: '5511223344', p_clave })

  const { data } = await (await clienteDe('encargado'))
    .from('conflictos_sync')
    .select('error')
    .order('created_at')
  expect(data?.map(({ error }) => error)).toEqual([
    expect.stringMatching(/^Reabrió en cocina 1× Taco/),
    expect.stringContaining('que ya había entregado'),
    expect.stringContaining('que ya estaba cobrada'),
  ])
})
