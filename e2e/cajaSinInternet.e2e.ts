/*
 * Takes a cashier's till through loss of network in a real browser and checks that what was done
 * meanwhile reaches the backend with the right amounts. Each test seeds its own menu of names and
 * prices through abrirConMenu, signs a cashier in with atenderConCopia and cuts the line with
 * context.setOffline, which affects the pages of that context but not the backend queries, since
 * those run in the test process. Work done offline goes into a queue that is uploaded when the
 * line returns; an entry the server refuses stays to be resolved and holds back what depends on
 * it. Results are read both from the page and from the tables.
 */
import { expect, test } from '@playwright/test'
import { abrirConMenu, enLaCaja, PIN } from './apoyo/caja.ts'

// The first test reloads the till and opens a second page while offline, and without a service
// worker nothing could answer those requests.
test.use({ serviceWorkers: 'allow' })

test('a shift without network, from the float to a withdrawal, arrives once and closes to the cent', async ({
  page,
  context,
}) => {
  const { backend, sucursal, atenderConCopia } = await abrirConMenu({ Torta: 180 })
  const caja = await atenderConCopia(page, 'cajero')
  // The shift is not open yet at this point, so even the opening has to be queued, and all that
  // follows depends on it.
  await context.setOffline(true)
  await caja.abrir(500)
  await caja.pedirParaLlevar('Torta')
  await caja.boton('Enviar a cocina $180.00').click()
  await caja.abrirCuenta(/^Llevar/)
  // The guest hands over 200 for a bill of 180; the sale must be recorded as 180, not as the cash
  // received.
  await caja.cobrarEnEfectivo(200)
  await expect(caja.aviso('Venta guardada sin internet')).toContainText('Cobrado $180.00 - Efectivo.')
  // Taken while still offline, after the sale is confirmed, so it is an upper bound for the moment
  // of payment that any upload must exceed.
  const cobrada = Date.now()
  await caja.retirar(100, 'Gas')
  // The dialog that has just closed is still taking its entry out of the history, and that would end the reload.
  await expect(() => page.reload()).toPass()
  // The four are the opening, the order, the charge and the withdrawal. Seeing them after a reload
  // shows that the queue does not live in the page's memory.
  await expect(caja.boton('4 pendientes')).toBeVisible()

  // A second page of the same context shares its storage and its lack of network, so it must show
  // the same queue. With two pages open when the line returns, both could try to upload it.
  const otra = await context.newPage()
  await otra.goto(page.url())
  await expect(enLaCaja(otra).boton('4 pendientes')).toBeVisible()
  await context.setOffline(false)
  await expect(caja.todoSubido).toBeVisible()
  await expect(enLaCaja(otra).todoSubido).toBeVisible()

  const { data: sesiones } = await backend
    .from('cash_register_sessions')
    .select('opening_balance, cash_withdrawals (amount), orders (status, total, paid_at)')
    .eq('branch_id', sucursal)
    .throwOnError()
  const pagado = { status: 'pagado', total: 180, paid_at: expect.any(String) }
  // Exact equality over nested lists is what proves that things arrive once: a second session,
  // withdrawal or order would add an element and fail.
  expect(sesiones).toEqual([{ opening_balance: 500, cash_withdrawals: [{ amount: 100 }], orders: [pagado] }])
  // The stored time has to be that of the charge. Had the server stamped it on arrival, it would
  // be later than the value taken before the reload and the reconnection.
  expect(Date.parse(sesiones[0]?.orders[0]?.paid_at ?? '')).toBeLessThanOrEqual(cobrada)

  // Float 500 plus the sale of 180 minus the withdrawal of 100 leaves 580 in the drawer.
  await caja.cerrar(580)
  await expect(caja.aviso('Caja cerrada: el efectivo cuadra.')).toBeVisible()
  // The other page has to learn that the shift was closed elsewhere, and then asks for a new
  // opening.
  await expect(enLaCaja(otra).dialogo('Apertura de Caja')).toBeVisible()
  // Whoever has just counted is asked for no other float.
  await expect(caja.dialogo('Apertura de Caja')).toBeHidden()
})

test('a discount with a wrong PIN waits for the right one, and its charge waits behind it', async ({
  page,
  context,
}) => {
  const { backend, sucursal, atenderConCopia, fijarPin } = await abrirConMenu({ Pierna: 400 })
  await fijarPin()
  const caja = await atenderConCopia(page, 'cajero')
  await caja.abrir(500)
  await caja.pedirParaLlevar('Pierna')
  await context.setOffline(true)
  await caja.boton('Descuento').click()
  const descuento = caja.dialogo('Aplicar Descuento')
  // A quarter of 400 is 100, so the button that sends the order must then show $300.00.
  await descuento.getByRole('button', { name: '25%' }).click()
  await descuento.getByLabel('Motivo del descuento').fill('Tardó mucho')
  // Offline the till cannot have this PIN checked, so it goes on with the discount, and the
  // refusal comes only once the line is back.
  await descuento.getByLabel('PIN de cancelación').fill('111222')
  await descuento.getByRole('button', { name: 'Aplicar Descuento' }).click()
  await caja.boton('Enviar a cocina $300.00').click()
  await caja.abrirCuenta(/^Llevar/)
  await caja.cobrarEnEfectivo(300)

  await context.setOffline(false)
  // The refused discount is the one to resolve; the charge is the one pending, held because it
  // rests on the discounted amount.
  await caja.boton('1 pendiente · 1 por resolver').click()
  const cola = caja.dialogo('Sincronización')
  await expect(cola).toContainText('Motivo: PIN incorrecto: el descuento no quedó autorizado')
  await expect(cola).toContainText('Detenida: depende de algo por resolver')
  // Only the discount is retried by hand. The charge has to follow on its own, which is why both
  // lists are expected to be empty afterwards.
  await cola.getByLabel('PIN correcto para reintentar').fill(PIN)
  await cola.getByRole('button', { name: 'Reintentar' }).click()
  await expect(cola).toContainText('Nada rechazado.')
  await expect(cola).toContainText('Nada pendiente.')

  const { data: pedidos } = await backend
    .from('orders')
    .select('status, total, discount_amount')
    .eq('branch_id', sucursal)
    .throwOnError()
  // The total stays at the price before the discount, with the 100 kept apart; the guest paid 400
  // - 100 = 300.
  expect(pedidos).toEqual([{ status: 'pagado', total: 400, discount_amount: 100 }])
})

test('a dish whose void was refused is on the bill before its guests pay, and their money arrives', async ({
  page,
  context,
}) => {
  const { atenderConCopia, fijarPin, ventas } = await abrirConMenu({ Torta: 100, Flan: 50 })
  await fijarPin()
  const caja = await atenderConCopia(page, 'cajero')
  await caja.abrir(500)
  await caja.pedirParaLlevar('Torta')
  await page.getByRole('gridcell', { name: 'Flan' }).click()
  // Sent while there is network, so the order is already on the server and the void is what gets
  // queued later.
  await caja.boton('Enviar a cocina $150.00').click()
  await context.setOffline(true)
  await caja.abrirCuenta(/^Llevar/)
  await caja.boton('Eliminar Torta').click()
  // As with the discount, a code that is not the right one passes offline and is refused on
  // upload.
  await page.getByLabel('Código de eliminación').fill('111222')
  await caja.boton('Verificar').click()
  await page.getByLabel(/^Razón/).fill('No la quiso')
  await caja.dialogo('Eliminar Producto').getByRole('button', { name: 'Eliminar' }).click()
  const cobro = caja.dialogo(/^Cobrar/)
  // With the void still believed, 150 - 100 leaves only the Flan to pay.
  await expect(cobro).toContainText('Total a Cobrar:$50.00')

  // The line is there just long enough for the refusal.
  await context.setOffline(false)
  // The line may be cut again only after the till has heard of the refusal, or it would go on
  // charging $50.00.
  await expect(page.getByText('1 por resolver')).toBeVisible()
  await context.setOffline(true)
  // 200 covers both the 50 shown before and the 150 that is due now, so what stops this charge is
  // the changed total and not a lack of cash.
  await caja.cobrarEnEfectivo(200)
  await expect(cobro.getByRole('alert')).toContainText('Eran $50.00 y ahora son $150.00.')
  // The first press only brought up the alert. Pressing again accepts the new total, and the sale
  // is then queued with 150.
  await caja.boton('Finalizar Venta').click()
  await expect(caja.aviso('Venta guardada sin internet')).toContainText('Cobrado $150.00')
  await context.setOffline(false)
  // The upload runs in the background after the line returns, so the table is polled until the
  // sale is there.
  await expect.poll(ventas).toEqual([{ status: 'pagado', total: 150 }])
})

test('guests at a table are served without network, on a till that has not shown the tables before', async ({
  page,
  context,
}) => {
  const { atenderConCopia } = await abrirConMenu({ Torta: 180 })
  const caja = await atenderConCopia(page, 'cajero')
  await caja.abrir(500)
  // Cut before the table picker has been opened once, so the tables must come from what the till
  // had stored beforehand.
  await context.setOffline(true)
  await caja.boton('Torta').click()
  await caja.boton('Elegir mesa').click()
  await caja.boton(/^Mesa 5/).click()
  await caja.boton('Enviar a cocina $180.00').click()
  // The number of guests is asked when the order is sent to a table, and the order is saved only
  // after the answer.
  await caja.dialogo('¿Cuántas personas?').getByRole('button', { name: '2' }).click()
  await expect(caja.aviso('Guardado sin internet')).toBeVisible()
  await caja.abrirCuenta(/^Mesa 5/)
  await expect(caja.dialogo(/^Cobrar Mesa 5/)).toContainText('Total a Cobrar:$180.00')
})

test('the next cashier sees what the last one charged without network, does not charge it again and still goes home', async ({
  page,
  context,
}) => {
  const { backend, sucursal, atenderConCopia, pedirEnOtroEquipo, ventas } = await abrirConMenu({ Torta: 180 })
  const caja = await atenderConCopia(page, 'cajero')
  await caja.abrir(500)
  await caja.pedirParaLlevar('Torta')
  await caja.boton('Enviar a cocina $180.00').click()
  // Waiting for this notice makes sure that the order itself is on the server, so that the charge
  // is what remains queued on this device.
  await expect(caja.aviso('Orden creada')).toBeVisible()
  await context.setOffline(true)
  await caja.abrirCuenta(/^Llevar/)
  await caja.cobrarEnEfectivo(200)
  await expect(caja.aviso('Venta guardada sin internet')).toBeVisible()
  // Her shift ends with her session.
  await page.evaluate(() => localStorage.clear())
  // Clearing localStorage removed the session but not the queued charge, as the next cashier's
  // notice shows. Getting the network back does not upload it under her name either: the order is
  // still 'pendiente' further down.
  await context.setOffline(false)

  const siguiente = await atenderConCopia(page, 'cajero')
  await siguiente.abrir(300)
  await expect(siguiente.aviso('En este equipo hay ventas de otra persona sin subir')).toBeVisible()
  await siguiente.abrirCuenta(/cobrada, por subir/)
  await expect(siguiente.dialogo(/^Cobrar/)).toContainText('Otra persona recibió $180.00 por ella')
  await siguiente.cobrarEnEfectivo(200)
  // The till asks before taking money a second time. Cancelling must leave the order untouched,
  // which the query after it confirms.
  const pregunta = page.getByRole('alertdialog', { name: 'Esta cuenta ya se cobró' })
  await pregunta.getByRole('button', { name: 'Cancelar' }).click()
  await expect(pregunta).toBeHidden()
  expect(await ventas()).toEqual([{ status: 'pendiente', total: 180 }])

  // Her drawer holds her float and nothing more, since the 180 was received in the other person's
  // shift. The account awaiting that upload does not keep her from closing.
  await siguiente.cerrar(300)
  await expect(siguiente.aviso('Caja cerrada: el efectivo cuadra.')).toBeVisible()

  // A waiter brings another one, which nobody has paid.
  const pedidos = backend.from('orders').select('id').eq('branch_id', sucursal)
  // The order id is passed on, so the round joins the same account instead of opening another.
  // single() also requires that the branch still has exactly one order.
  await pedirEnOtroEquipo('para_llevar', 0, (await pedidos.single().throwOnError()).data.id)
  await siguiente.boton('Abrir Caja').click()
  await siguiente.abrir(300)
  // The bar shows no amounts of paid accounts, and the round may still be on its way to this till.
  await siguiente.boton(/^Todas/).click()
  // Two rounds of 180 make 360, while the queued charge covers only the first of them.
  await siguiente.boton(/Cobrada, por subir.*\$360/).click()
  await expect(siguiente.dialogo(/^Cobrar/)).toContainText(
    'Si después pidieron algo más, eso falta por cobrar',
  )
  await siguiente
    .dialogo(/^Cobrar/)
    .getByRole('button', { name: 'Cancelar', exact: true })
    .click()
  await siguiente.cerrar(300)
  // The same account let her close before; what blocks it now is the added round, for which nobody
  // has paid.
  await expect(siguiente.aviso(/^No puedes cerrar caja/)).toBeVisible()
})

test('guests who paid without network pay only what was added since, though their charge was refused', async ({
  page,
  context,
  browser,
}) => {
  const { backend, sucursal, atender, atenderConCopia, fijarPin, pedirEnOtroEquipo } = await abrirConMenu({
    Torta: 180,
  })
  await fijarPin()
  const caja = await atenderConCopia(page, 'cajero')
  await caja.abrir(500)
  await pedirEnOtroEquipo('mesa')
  // The order comes from another device and must have reached this till before the line is cut, or
  // there would be no account to open.
  await expect(caja.boton(/^Mesa 5/)).toBeVisible()
  await context.setOffline(true)
  await caja.abrirCuenta(/^Mesa 5/)
  await caja.boton('Aplicar descuento').click()
  const descuento = caja.dialogo('Aplicar Descuento')
  // Half of 180 is 90, and this time the PIN is right, so the discount stands and only the charge
  // will be refused.
  await descuento.getByLabel('Porcentaje de descuento').fill('50')
  await descuento.getByLabel(/^Motivo/).fill('Esperaron una hora')
  await descuento.getByLabel(/PIN/).fill(PIN)
  await descuento.getByRole('button', { name: 'Aplicar Descuento' }).click()
  await caja.cobrarEnEfectivo(200)
  await expect(caja.aviso('Venta guardada sin internet')).toBeVisible()
  const { data: pedido } = await backend
    .from('orders')
    .select('id')
    .eq('branch_id', sucursal)
    .single()
    .throwOnError()
  // A second round of 180 is added while the till cannot hear of it. The order becomes 360, so the
  // queued charge for the smaller account no longer fits it.
  await pedirEnOtroEquipo('mesa', 0, pedido.id)
  await context.setOffline(false)

  await caja.boton('1 por resolver').click()
  const cola = caja.dialogo('Sincronización')
  // A new context shares no storage with the first till, so this one can learn of the 90 already
  // paid only from the server.
  const otra = await (await browser.newContext()).newPage()
  const enOtra = await atender(otra, 'cajero')
  await enOtra.abrir(100)
  // A quick cashier presses before that is known.
  await otra.route('**/rpc/cobros_sin_registrar', async (ruta) => {
    await new Promise((listo) => setTimeout(listo, 1500))
    await ruta.continue()
  })
  await enOtra.abrirCuenta(/^Mesa 5/)
  // Pressed while the delayed answer is still on its way. The till has to wait for it and ask,
  // rather than charge the guests for everything.
  await enOtra.cobrarEnEfectivo(400)
  const pregunta = otra.getByRole('alertdialog', { name: 'Por esta cuenta ya se pagaron $90.00' })
  await pregunta.getByRole('button', { name: 'Cancelar' }).click()
  await expect(cola).toContainText('Motivo: El total de la cuenta cambió. Abre la cuenta en la Caja')
  // Retrying would meet the same changed total. The reason is checked first, so the missing button
  // cannot just mean that the entry was not drawn yet.
  await expect(cola.getByRole('button', { name: 'Reintentar' })).toHaveCount(0)
  await cola.getByRole('button', { name: 'Registrar como diferencia' }).click()
  await caja.dialogo('Registrar como diferencia').getByRole('button', { name: 'Registrar' }).click()
  await expect(cola).toContainText('Nada rechazado.')
  await cola.getByRole('button', { name: 'Cerrar', exact: true }).first().click()

  // The discount stays at the 90 granted and is not worked out again on the larger order: 360 - 90
  // - 90 paid leaves 180.
  await caja.abrirCuenta(/^Mesa 5.*faltan \$180/)
  await expect(caja.dialogo(/^Cobrar Mesa 5/)).toContainText('Ya pagó $90.00')
  await caja.boton('Tarjeta').click()
  await caja.boton('Finalizar Venta').click()
  // The closing sale joins both payments, the 90 in cash taken offline and the 180 by card, which
  // add up to the 270 due.
  await expect(caja.aviso('Venta finalizada')).toContainText('Efectivo $90.00 + Tarjeta Local $180.00')
  await expect(page.getByText('Sin cuentas abiertas')).toBeVisible()
  const { data: conflictos } = await backend
    .from('conflictos_sync')
    .select('nota')
    .eq('branch_id', sucursal)
    .throwOnError()
  // Charging the rest also settles the difference registered before: there is one row, and its
  // note says so.
  expect(conflictos).toEqual([{ nota: 'Se registró después, con la cuenta completa' }])
})

test('the cheapest dish of a promotion is free, and stays so when the order has to wait for the network', async ({
  page,
  context,
}) => {
  const { backend, empresa, sucursal, categoria, atenderConCopia } = await abrirConMenu({
    Ramen: 120,
    Gyoza: 90,
    Edamame: 90,
  })
  const { data: promocion } = await backend
    .from('promotions')
    .insert({ company_id: empresa, name: 'Tres por dos', promotion_type: 'discount_cheapest' })
    .select('id')
    .single()
    .throwOnError()
  // Any three dishes of the category make up the promotion, and the cheapest of them is the free
  // one.
  await backend
    .from('promotion_items')
    .insert({ company_id: empresa, promotion_id: promocion.id, category_id: categoria, quantity: 3 })
    .throwOnError()
  // The cheapest dish of the menu is not the cheapest with what is chosen for it.
  const { data: gyoza } = await backend
    .from('products')
    .select('id')
    .eq('company_id', empresa)
    .eq('name', 'Gyoza')
    .single()
    .throwOnError()
  await backend
    .from('product_proteins')
    .insert(
      Object.entries({ Cerdo: 90, Wagyu: 160 }).map(([name, price]) => ({
        product_id: gyoza.id,
        company_id: empresa,
        name,
        price,
      })),
    )
    .throwOnError()
  const caja = await atenderConCopia(page, 'cajero')
  await caja.abrir(500)
  await caja.ticket.getByRole('button', { name: 'Llevar' }).click()
  await caja.boton('Promos').click()
  await caja.boton(/^Tres por dos/).click()
  // The price of a protein replaces that of the dish, so Gyoza with Wagyu costs 160 and not 90. Of
  // 120, 160 and 90 the Edamame is the cheapest and 280 remains; by menu prices Gyoza would tie
  // with it, and freeing it would leave 210.
  for (const platillo of ['Ramen', 'Gyoza', 'Edamame']) {
    await caja.dialogo().getByRole('button', { name: platillo }).click()
    if (platillo === 'Gyoza') await caja.dialogo(platillo).getByRole('button', { name: 'Wagyu' }).click()
    await caja.dialogo(platillo).getByRole('button', { name: 'Agregar' }).click()
  }
  await expect(caja.ticket.getByText('GRATIS', { exact: true })).toHaveCount(1)

  await context.setOffline(true)
  await caja.boton('Enviar a cocina $280.00').click()
  await expect(caja.aviso('Guardado sin internet')).toContainText(
    '$280.00 · se sube solo cuando vuelva el internet.',
  )
  await context.setOffline(false)
  await expect(caja.todoSubido).toBeVisible()
  const { data: pedidos } = await backend
    .from('orders')
    .select('total, discount_amount')
    .eq('branch_id', sucursal)
    .throwOnError()
  // The free dish is already left out of the total, so nothing may show up as a discount, and the
  // upload must not charge for it again.
  expect(pedidos).toEqual([{ total: 280, discount_amount: 0 }])
})
