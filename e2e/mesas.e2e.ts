/*
 * Plays a waiter's phone against a real backend, with other people changing the same table in the
 * meantime. The helper below gathers the taps the tests share, and a round is always put together
 * first and sent by a separate tap of the test. Other devices are played by direct writes or calls
 * to the backend. The outcome is judged twice: by what the phone says and, where orders are sent,
 * by the rows that are stored.
 */
import { expect, type Page, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'
import { esperarCopia } from './apoyo/esperarCopia.ts'
import { tocarAlAparecer } from './apoyo/tocarAlAparecer.ts'

// A phone in the hand that does not carry the plates.
test.use({ serviceWorkers: 'allow', viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true })

/** What a waiter does between two tables. */
function entreMesas(page: Page) {
  const boton = (nombre: string | RegExp) => page.getByRole('button', { name: nombre })
  return {
    boton,
    mesa: page.getByRole('main').getByRole('listitem').filter({ hasText: 'Mesa 5' }),
    // Notices are list items as well, and one of them names Mesa 5 too. That is why the table
    // above is looked up inside main only.
    aviso: (texto: string | RegExp) => page.getByRole('listitem').filter({ hasText: texto }),
    // Gathers the round and opens it, but does not send it. Naming a dish twice taps it twice and
    // gives a quantity of 2. The pattern wants the price sign right after the name, so it meets
    // the dish on the menu and not another button that merely begins alike.
    async pedir(...platillos: string[]): Promise<void> {
      for (const platillo of platillos)
        await boton(new RegExp(`^${platillo} \\$`))
          .first()
          .tap()
      // A quick thumb taps twice, and what it finds there now is the way to the kitchen.
      const otraVez = await tocarAlAparecer(page, /^(Enviar a Cocina|Agregar a Pedido)$/)
      // The second tap was prepared before this one, as it has to strike the moment the kitchen
      // button appears. The callers press that button themselves afterwards, so it must have
      // survived the hasty tap.
      await boton(/^Ver Pedido/).tap()
      await otraVez()
    },
  }
}

test('a waiter serves a table without network, and everything arrives once', async ({ page, context }) => {
  const { backend, sucursal, contratar, comoPersona, entrar } = await abrirConMenu({ Torta: 180, Agua: 40 })
  const { boton, mesa, aviso, pedir } = entreMesas(page)
  // Listening starts before the sign-in, otherwise the response could pass before anyone waits for
  // it.
  const registrada = page.waitForResponse(/registrar_dispositivo_pos/)
  await entrar(page, (await contratar('mesero', 'Daniela Fuentes')).correo)
  await registrada
  // The reload further down happens without network and can only work from a copy the phone
  // already holds.
  await esperarCopia(page)
  await boton(/^Mesa 5/).tap()
  await expect(boton(/^Torta/)).toBeVisible()

  await context.setOffline(true)
  await pedir('Torta', 'Torta')
  await boton('Enviar a Cocina').tap()
  await page.getByRole('dialog', { name: '¿Cuántas personas?' }).getByRole('button', { name: '3' }).tap()
  await expect(aviso('Guardado sin internet')).toBeVisible()
  await expect(mesa).toContainText('Ocupada')

  await page.reload()
  // The 3 is the number of guests entered before the reload, so the order outlived the page
  // without ever reaching the backend.
  await expect(mesa).toContainText('3/4')
  await boton(/^Mesa 5/).tap()
  await expect(boton('1 ya pedido')).toBeVisible()
  await pedir('Agua')
  await boton('Agregar a Pedido').tap()
  await expect(aviso('Ronda guardada sin internet')).toBeVisible()
  await boton('Mostrar cuenta de la mesa 5').tap()
  // Both rounds count although neither has been sent: 2 × 180 + 40 = 400.
  await expect(page.getByRole('dialog', { name: 'Cuenta de la mesa 5' })).toContainText('Total$400.00')
  await page.goBack()

  await context.setOffline(false)
  // Lines are sorted by their stored position, which gives the comparison a fixed order.
  const leer = async () => {
    const { data } = await backend
      .from('orders')
      .select('status, guests, total, order_items (id, batch_id, product_name, quantity)')
      .eq('branch_id', sucursal)
      .order('orden', { referencedTable: 'order_items' })
      .throwOnError()
    return data
  }
  const renglon = (product_name: string, quantity: number) => ({
    id: expect.any(String),
    batch_id: expect.any(String),
    product_name,
    quantity,
  })
  // The whole list is compared, so a round delivered twice would fail as a second order, a further
  // line or a larger quantity. Polling gives the phone time to send what it kept.
  await expect
    .poll(leer)
    .toEqual([
      { status: 'pendiente', guests: 3, total: 400, order_items: [renglon('Torta', 2), renglon('Agua', 1)] },
    ])

  // The phone has no printer, so the kitchen's paper is still to come out at the till.
  const platillos = (await leer()).flatMap(({ order_items }) => order_items)
  const caja = await comoPersona((await contratar('cajero', 'Caro Ruiz')).correo)
  const reclamo = { p_branch: sucursal, p_device: 'caja', p_area: null as never }
  for (const { batch_id } of platillos) {
    const { data } = await caja.rpc('reclamar_comanda', { ...reclamo, p_batch: batch_id ?? '' })
    // A claim that succeeds means nobody has taken this paper before, the phone included.
    expect(data).toBe(true)
  }

  // Every line of the order is crossed off, and the phone has to learn of it without a reload.
  await backend
    .from('kitchen_crossed_items')
    .insert(platillos.map(({ id }) => ({ order_item_id: id, branch_id: sucursal })))
    .throwOnError()
  await expect(aviso('Cocina terminó')).toContainText('Mesa 5')
  await expect(mesa).toContainText('Cocina lista')
})

test('a round that comes too late for its account is told to the waiter, who sends it after all', async ({
  page,
  context,
}) => {
  const { backend, sucursal, contratar, comoPersona, entrar } = await abrirConMenu({ Torta: 180, Flan: 45 })
  const { boton, mesa, aviso, pedir } = entreMesas(page)
  const registrada = page.waitForResponse(/registrar_dispositivo_pos/)
  await entrar(page, (await contratar('mesero', 'Daniela Fuentes')).correo)
  await registrada
  await boton(/^Mesa 5/).tap()
  await pedir('Torta')
  await boton('Enviar a Cocina').tap()
  await page.getByRole('dialog', { name: '¿Cuántas personas?' }).getByRole('button', { name: '2' }).tap()
  await expect(mesa).toContainText('Ocupada')
  await context.setOffline(true)
  await boton(/^Mesa 5/).tap()
  await pedir('Flan')
  await boton('Agregar a Pedido').tap()
  // The round is now held on the phone alone, which lets the till close the account without
  // knowing of it.
  await expect(boton('1 pendiente')).toBeVisible()

  const cajero = await contratar('cajero', 'Caro Ruiz')
  const caja = await comoPersona(cajero.correo)
  const { data: sesion } = await caja
    .from('cash_register_sessions')
    .insert({ user_id: cajero.id, branch_id: sucursal, opening_balance: 500 })
    .select('id')
    .single()
    .throwOnError()
  // Only the first order is in the backend yet, so the payment of 180 covers everything that is
  // found here.
  const { data: pedidos } = await caja.from('orders').select('id').throwOnError()
  await caja
    .rpc('cobrar_cuenta', {
      p_order_ids: pedidos.map(({ id }) => id),
      p_pagos: [{ metodo: 'efectivo', monto: 180 }],
      p_session_id: sesion.id,
      p_clave: 'cobro',
    })
    .throwOnError()

  await context.setOffline(false)
  await expect(aviso('No se registró: Ronda mesa 5')).toContainText('El pedido ya se cerró')
  await expect(mesa).toContainText('Libre')
  await aviso('No se registró').getByRole('button', { name: 'Resolver' }).tap()
  // The same round is sent again, not typed anew. With the old account closed, it has to open one
  // of its own.
  await page.getByRole('dialog', { name: 'Sincronización' }).getByRole('button', { name: 'Reintentar' }).tap()
  await expect(page.getByText('Nada rechazado.')).toBeVisible()
  await expect(page.getByText('Nada pendiente.')).toBeVisible()
  const { data } = await backend
    .from('orders')
    .select('status, total, order_items (product_name)')
    .eq('branch_id', sucursal)
    .order('total')
    .throwOnError()
  // Sorted by total, the dessert at 45 comes before the paid 180, which must not have grown.
  expect(data).toMatchObject([
    { status: 'pendiente', total: 45, order_items: [{ product_name: 'Flan' }] },
    { status: 'pagado', total: 180 },
  ])
})

test('a dish for guests who have paid meanwhile never lands on the bill of the next ones', async ({
  page,
}) => {
  const { backend, sucursal, contratar, entrar, pedirEnOtroEquipo, ventas } = await abrirConMenu({
    Torta: 180,
  })
  const { boton, mesa, aviso, pedir } = entreMesas(page)
  await pedirEnOtroEquipo('mesa')
  await pedirEnOtroEquipo('mesa')
  await entrar(page, (await contratar('mesero', 'Daniela Fuentes')).correo)
  await expect(mesa).toContainText('Ocupada')
  await boton(/^Mesa 5/).tap()
  await pedir('Torta')
  // The till takes off all of what the table ordered first: the same guests still sit there.
  const deLaMesa = backend.from('orders').select('id').eq('branch_id', sucursal).order('created_at')
  // The oldest order comes first. The empty default only satisfies the types in case the list has
  // no entry.
  const [{ id: primero } = { id: '' }] = (await deLaMesa.throwOnError()).data
  await backend.from('orders').update({ status: 'cancelado' }).eq('id', primero).throwOnError()
  // Waits until the phone knows of the cancellation, so that the round goes out against the order
  // that is left.
  await expect(boton('1 ya pedido')).toBeVisible()
  await boton('Agregar a Pedido').tap()
  await expect(boton('Agregar a Pedido')).toBeHidden()

  await boton(/^Mesa 5/).tap()
  await pedir('Torta')
  // A swipe from the top reloads the page on many phones, and the round lies nowhere else.
  page.once('dialog', (pregunta) => pregunta.dismiss())
  // Both listeners are in place before the reload. One dismisses the question, which keeps the
  // page and its round; the other catches it so its kind can be checked.
  const pregunta = page.waitForEvent('dialog')
  await page.evaluate('location.reload()')
  expect((await pregunta).type()).toBe('beforeunload')

  const pagado = { status: 'pagado' as const, paid_at: new Date().toISOString() }
  await backend.from('orders').update(pagado).eq('branch_id', sucursal).throwOnError()
  await pedirEnOtroEquipo('mesa')
  await boton('Agregar a Pedido').tap()
  // Which of the two depends on whether this phone has heard of it yet.
  await expect(aviso(/La cuenta ya se cerró|El pedido ya está pagado/)).toBeVisible()
  // The same round is tried once more, now with the next guests' account on the table, and has to
  // be refused again.
  await boton('Agregar a Pedido').tap()
  await expect(aviso('En la mesa hay otra cuenta')).toBeVisible()
  // The cancelled order keeps its 180, the second grew from 180 to 360 with the first extra dish,
  // and the next guests have 180. Had the refused dish landed on their bill, it would read 360.
  expect((await ventas()).map(({ total }) => total).sort()).toEqual([180, 180, 360])
})

test('on a tablet the round has its place beside the menu', async ({ page }) => {
  const ancho = 820
  await page.setViewportSize({ width: ancho, height: 1180 })
  const { contratar, entrar, pedirEnOtroEquipo } = await abrirConMenu({ Torta: 1180 })
  const { boton } = entreMesas(page)
  await pedirEnOtroEquipo('para_llevar')
  await page.route(/floor_plan_areas/, (pregunta) => pregunta.fulfill({ status: 503 }))
  await entrar(page, (await contratar('mesero', 'Daniela Fuentes')).correo)
  // The tablet knows how she sees the tables before the backend says so: the list would change under her finger.
  await boton('Croquis').tap()
  // The request for her preferences is left hanging, so the pressed button after the reload can
  // only come from what the tablet remembers.
  await page.route(/user_view_preferences/, () => {})
  await page.reload()
  await expect(boton('Croquis')).toHaveAttribute('aria-pressed', 'true')
  // A bag takes one more dish although nobody knows how the room looks.
  await expect(boton(/^#1/)).toBeVisible()
  await boton('Listado').tap()
  await boton(/^Mesa 5/).tap()
  await boton(/^Torta \$/)
    .first()
    .tap()
  const enviar = await boton('Enviar a Cocina').boundingBox()
  // The button's right edge must stay below 820 - 8 = 812. A button that is not shown has no box,
  // and null fails the comparison as well.
  expect(enviar && enviar.x + enviar.width).toBeLessThan(ancho - 8)
})
