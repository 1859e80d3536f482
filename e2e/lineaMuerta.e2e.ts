/*
 * Puts the till through the ways a connection can fail: refused requests, silence, lost answers
 * and late ones, a reload, a crash and an expired session. Each test opens a restaurant, reaches
 * it through a controllable line, sets a fault before the action it should hit and then lets
 * traffic pass again. What counts is twofold: what the cashier is told, and that the backend ends
 * up with each operation exactly once. A fault can be limited by a pattern to certain requests, so
 * that the rest of the till works on.
 */
import { expect, type Page, test } from '@playwright/test'
import { abrirConMenu, enLaCaja } from './apoyo/caja.ts'
import { abrirLinea } from './apoyo/linea.ts'

// The till is reloaded here while the line refuses or swallows requests, so the page has to come
// from a copy in the browser, which needs service workers.
test.use({ serviceWorkers: 'allow' })

/** As after an hour without network. */
async function vencerSesion(page: Page): Promise<void> {
  // The expiry is stored in seconds, hence the division by 1000, and is set 3,600 seconds into the
  // past. The other fields of the session are kept, so the page finds a session that is expired
  // rather than one that is absent.
  await page.evaluate(() => {
    const clave = Object.keys(localStorage).find((una) => /^sb-.+-auth-token$/.test(una)) ?? ''
    const sesion = JSON.parse(localStorage.getItem(clave) ?? '')
    localStorage.setItem(clave, JSON.stringify({ ...sesion, expires_at: Date.now() / 1000 - 3_600 }))
  })
}

for (const [linea, trato] of [
  ['refuses', 'rechaza'],
  ['never answers', 'calla'],
] as const) {
  test(`a till whose session ran out opens and sells on a line that ${linea}; once it is mended, the sale arrives`, async ({
    page,
  }) => {
    const { sitio, atenderConCopia, ventas } = await abrirConMenu({ Torta: 180 })
    const via = await abrirLinea()
    const caja = await atenderConCopia(page, 'cajero', via.hacia(sitio))
    await caja.abrir(500)
    await vencerSesion(page)

    via.poner(trato)
    // Waiting for the load event could take forever on a silent line, so the test goes on as soon
    // as the navigation is committed.
    await page.reload({ waitUntil: 'commit' })
    await expect(caja.boton('Sin internet')).toBeVisible()
    await caja.pedirParaLlevar('Torta')
    await caja.boton('Enviar a cocina $180.00').click()
    await caja.abrirCuenta(/^Llevar/)
    await caja.cobrarEnEfectivo(200)
    // The two entries are the order and its charge, both made while nothing could be sent.
    await expect(caja.boton('2 pendientes')).toBeVisible()

    via.poner('pasa')
    await expect(caja.todoSubido).toBeVisible()
    // One row proves that the upload created no second order. The total stays at the price of 180,
    // although 200 was handed over in cash.
    expect(await ventas()).toEqual([{ status: 'pagado', total: 180 }])
    await via.cerrar()
  })
}

test('a page that is reloaded, or dies, while the line keeps silent loses neither the order nor its charge', async ({
  page,
  context,
}) => {
  const { sitio, atenderConCopia, ventas } = await abrirConMenu({ Torta: 180 })
  const via = await abrirLinea()
  const caja = await atenderConCopia(page, 'cajero', via.hacia(sitio))
  await caja.abrir(500)
  await caja.pedirParaLlevar('Torta')
  via.poner('calla')
  // As people do when nothing seems to happen.
  await caja.boton('Enviar a cocina $180.00').dblclick()
  // Seeing the button busy makes sure that the order is on its way before the reload cuts it off.
  await expect(caja.boton('Enviando...')).toBeVisible()
  await page.reload({ waitUntil: 'commit' })
  // The double press must leave one entry in the queue, and that entry has to survive the reload.
  await expect(caja.boton('1 pendiente')).toBeVisible()
  via.poner('pasa')
  await expect(caja.todoSubido).toBeVisible()

  await caja.abrirCuenta(/^Llevar/)
  via.poner('calla', /cobrar_cuenta/)
  // The wait is set up before the charge, or a quick request could be over before anybody listens
  // for it.
  const cobro = page.waitForRequest(/cobrar_cuenta/)
  await caja.cobrarEnEfectivo(200)
  // The page may die only after the charge has left, since that is the moment when its outcome is
  // unknown.
  await cobro
  // A phone that needs its memory ends a page without a word to it.
  const muerta = page.waitForEvent('crash')
  const url = page.url()
  // The command is not awaited, because the page that should answer it is gone. Its rejection is
  // swallowed, and the crash event awaited next is the real signal.
  void (await context.newCDPSession(page)).send('Page.crash').catch(() => {})
  await muerta
  // The new page opens in the same context and so shares the browser storage of the dead one,
  // where the pending charge must be found.
  const otra = await context.newPage()
  await otra.goto(url)
  await expect(enLaCaja(otra).boton('1 pendiente')).toBeVisible()
  via.poner('pasa')
  await expect(enLaCaja(otra).todoSubido).toBeVisible()
  expect(await ventas()).toEqual([{ status: 'pagado', total: 180 }])
  await via.cerrar()
})

test('a cashier does not wait for an answer that never comes: the queue takes over, once', async ({
  page,
}) => {
  const { backend, sitio, sucursal, atenderConCopia } = await abrirConMenu({ Torta: 180 })
  const via = await abrirLinea()
  const caja = await atenderConCopia(page, 'cajero', via.hacia(sitio))
  await caja.abrir(500)
  via.poner('calla', /registrar_retiro/)
  await caja.retirar(100, 'Gas')
  await expect(caja.aviso('Retiro guardado sin internet')).toBeVisible()
  via.poner('pasa')
  await expect(caja.todoSubido).toBeVisible()
  const { data: retiros } = await backend
    .from('cash_withdrawals')
    .select('amount')
    .eq('branch_id', sucursal)
    .throwOnError()
  // The withdrawal was tried directly and then again from the queue, and still a single row of 100
  // may exist.
  expect(retiros).toEqual([{ amount: 100 }])
  await via.cerrar()
})

test('what the browser sends again by itself is done once, and the cashier hears that it was done', async ({
  page,
}) => {
  const { backend, sitio, sucursal, atenderConCopia, pedirEnOtroEquipo, ventas } = await abrirConMenu({
    Torta: 180,
  })
  // This order stands at Mesa 5. The table added next gives the transfer a free destination.
  await pedirEnOtroEquipo('mesa')
  await backend.from('restaurant_tables').insert({ branch_id: sucursal, table_number: 6 }).throwOnError()
  const via = await abrirLinea()
  const caja = await atenderConCopia(page, 'cajero', via.hacia(sitio))
  via.poner('pierdeUna', /abrir_caja/)
  await caja.abrir(500)
  // The opening may reach the server twice. The repeat must not be reported to the cashier as if
  // another till had been open before.
  await expect(caja.aviso('Ya tenías una caja abierta')).toBeHidden()

  via.poner('pierdeUna', /registrar_retiro/)
  await caja.retirar(100, 'Gas')
  await expect(caja.aviso('Retiro registrado')).toBeVisible()
  const { data: retiros } = await backend
    .from('cash_withdrawals')
    .select('amount')
    .eq('branch_id', sucursal)
    .throwOnError()
  expect(retiros).toEqual([{ amount: 100 }])

  await caja.abrirCuenta(/^Mesa 5/)
  await caja.boton('Transferir').click()
  const destino = caja.dialogo(/Transferir Mesa/)
  await destino.getByText('Mesa 6').click()
  // The fault is set just before the press, so it hits the transfer itself and not the reads that
  // filled the dialog.
  via.poner('pierdeUna', /rest\/v1\/orders/)
  await destino.getByRole('button', { name: 'Transferir' }).click()
  await expect(caja.aviso('Mesa transferida')).toBeVisible()

  await caja.abrirCuenta(/^Mesa 6/)
  await caja.boton('Cancelar pedido').click()
  const cancelacion = caja.dialogo(/^Cancelar pedido/)
  await cancelacion.getByRole('button', { name: 'Cliente se fue' }).click()
  via.poner('pierdeUna', /cancelar_pedido/)
  await cancelacion.getByRole('button', { name: 'Cancelar pedido' }).click()
  await expect(cancelacion).toBeHidden()
  // One row, still with its total, shows that neither the transfer nor the cancellation made a
  // copy of the order.
  expect(await ventas()).toEqual([{ status: 'cancelado', total: 180 }])
  await via.cerrar()
})

test('a cashier hears whether the cash was right, though the line fell silent as the till closed', async ({
  page,
}) => {
  const { sitio, atenderConCopia } = await abrirConMenu({ Torta: 180 })
  const via = await abrirLinea()
  const caja = await atenderConCopia(page, 'cajero', via.hacia(sitio))
  await caja.abrir(500)
  await caja.boton('Caja Abierta').click()
  // The till opened with 500 and sold nothing, so counting 480 leaves the shortage of 20 that the
  // last notice has to name.
  await page.getByLabel('Efectivo Contado').fill('480')
  await caja.boton('Hoy nadie del equipo comió ni se regaló nada').click()
  via.poner('pierdeRespuesta', /cash_register_sessions/)
  let perdidas = 0
  // The count of failed requests starts before the closing, so that its own failure is included.
  page.on('requestfailed', () => perdidas++)
  await caja.boton('Cerrar Caja').click()
  // The closing, and the question whether it went through.
  await expect.poll(() => perdidas).toBeGreaterThan(1)
  // The line is mended only after more than one failure, so the result must come from a further
  // attempt by the page and not from the first answer.
  via.poner('pasa')
  await expect(caja.aviso('Caja cerrada. Faltante de $20.00')).toBeVisible()
  await via.cerrar()
})

test('a till learns what others did during a silence as soon as the line speaks again', async ({ page }) => {
  const { sitio, atenderConCopia, pedirEnOtroEquipo } = await abrirConMenu({ Torta: 180 })
  const via = await abrirLinea()
  const caja = await atenderConCopia(page, 'cajero', via.hacia(sitio))
  await caja.abrir(500)
  // The question mark limits the silence to requests with a query, as reads of the orders have.
  // The new order still goes through.
  via.poner('calla', /rest\/v1\/orders\?/)
  const tragada = page.waitForRequest(/rest\/v1\/orders\?/)
  await caja.pedirParaLlevar('Torta')
  await caja.boton('Enviar a cocina $180.00').click()
  await tragada
  // Nor does the next customer wait for it.
  await caja.pedirParaLlevar('Torta')
  await expect(caja.boton('Enviar a cocina $180.00')).toBeEnabled()

  await pedirEnOtroEquipo('mesa')
  via.poner('pasa')
  // Nothing is pressed or reloaded after the line is back: the till has to fetch the other
  // device's order by itself.
  await expect(page.getByRole('region', { name: 'Cuentas abiertas' })).toContainText('Mesa 5')
  await via.cerrar()
})

test('a till that is opened in a bad moment finds its menu and its open drawer after it', async ({
  page,
}) => {
  const { sitio, sucursal, contratar, comoPersona, entrar } = await abrirConMenu({ Torta: 180 })
  const { id: user_id, correo } = await contratar('cajero', 'Caro Ruiz')
  const cajero = await comoPersona(correo)
  // The drawer is opened through the cashier's own client before the page exists, so the page can
  // learn of it only by reading.
  await cajero
    .from('cash_register_sessions')
    .insert({ user_id, branch_id: sucursal, opening_balance: 500 })
    .throwOnError()
  const via = await abrirLinea()
  const leidas = /rest\/v1\/(products|cash_register_sessions)/
  via.poner('rechaza', leidas)
  await entrar(page, correo, via.hacia(sitio))
  const caja = enLaCaja(page)
  // With its reads refused, the till asks for an opening although a drawer is open. The test waits
  // for this wrong state, to see it corrected once the reads work.
  await expect(caja.dialogo('Apertura de Caja')).toBeVisible()
  via.poner('pasa', leidas)
  await expect(caja.boton('Retiro')).toBeVisible()
  await expect(caja.boton('Torta')).toBeVisible()
  await via.cerrar()
})

test('a cashier who has gone on to the next guest is not taken back to the last one', async ({ page }) => {
  const { sitio, atenderConCopia, pedirEnOtroEquipo } = await abrirConMenu({ Chamorro: 200 })
  // Two orders of 200 share the table, which makes the 400 looked for below. The takeaway order is
  // the next guest.
  await pedirEnOtroEquipo('mesa')
  await pedirEnOtroEquipo('mesa')
  await pedirEnOtroEquipo('para_llevar')
  const via = await abrirLinea()
  const caja = await atenderConCopia(page, 'cajero', via.hacia(sitio))
  await caja.abrir(500)
  await caja.abrirCuenta(/^Mesa 5/)
  await caja.boton('Cancelar pedido').click()
  const cancelacion = caja.dialogo(/^Cancelar pedido/)
  // One of the two orders is left out of the cancellation, so the table keeps a remainder and has
  // to be read again.
  await cancelacion.getByLabel('$200.00').first().uncheck()
  await cancelacion.getByRole('button', { name: 'Cliente se fue' }).click()

  // The rest of the table is read once more.
  via.poner({ tardaMs: 2_000 }, /rest\/v1\/orders\?/)
  await cancelacion.getByRole('button', { name: 'Cancelar pedido' }).click()
  await expect(cancelacion).toBeHidden()
  // The cashier leaves the table and opens the takeaway order during the two seconds of delay. The
  // late answer must then not put the table back on the screen.
  await page.keyboard.press('Escape')
  await caja.abrirCuenta(/^Llevar/)
  await expect(page.getByText(/ min · \$400/)).toBeHidden()
  await expect(caja.dialogo(/^Cobrar Para Llevar/)).toBeVisible()
  await via.cerrar()
})

test('a till that cannot read the tables does not say that there are none', async ({ page }) => {
  const { sitio, atenderConCopia } = await abrirConMenu({ Torta: 180 })
  const via = await abrirLinea()
  // Set before the till is opened, so that it has had no chance to read the tables earlier and
  // cannot fall back on them.
  via.poner('rechaza', /restaurant_tables\?/)
  const caja = await atenderConCopia(page, 'cajero', via.hacia(sitio))
  await caja.abrir(500)
  const negada = page.waitForEvent('requestfailed', (peticion) => /restaurant_tables/.test(peticion.url()))
  await caja.boton('Elegir mesa').click()
  await negada
  // After the failed read the dialog must keep showing that it is loading, because an empty list
  // would claim something the till does not know. Once the line is mended, the table has to appear
  // without another press.
  await expect(caja.dialogo('Ver Mesas').getByRole('status', { name: 'Cargando' })).toBeVisible()
  via.poner('pasa')
  await expect(caja.boton(/^Mesa 5/)).toBeVisible()
  await via.cerrar()
})
