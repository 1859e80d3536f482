/*
 * Sells at the till as a cashier or administrator would and compares what the screen says with
 * amounts worked out by hand. Each test builds a restaurant with abrirConMenu, whose argument maps
 * dishes to prices, then signs in through atender and opens the drawer with its starting cash
 * before anything is sold. Orders from elsewhere and changes made in the office are written
 * through the backend while the till stands open, so the tests also cover a screen that has fallen
 * behind. The expected totals depend on the prices given at the top of each test.
 */
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'

test('a table pays in two ways, with a discount and a tip, and the drawer knows how much of it is cash', async ({
  page,
}) => {
  const { atender, sucursal, contratar, comoPersona } = await abrirConMenu({ Parrillada: 500, Café: 40 })
  const caja = await atender(page, 'admin')
  await caja.abrir(1000)
  await caja.boton('Parrillada').click()
  // Sending without a table must not create an order: it asks for the table, and the same button
  // has to be pressed again afterwards.
  await caja.boton('Enviar a cocina $500.00').click()
  await expect(caja.aviso('Elige la mesa')).toBeVisible()
  await caja.boton(/^Mesa 5/).click()
  // Sooner than it would go by itself.
  await expect(caja.aviso('Elige la mesa')).toHaveCount(0, { timeout: 2_000 })
  await caja.boton('Enviar a cocina $500.00').click()
  await caja.dialogo('¿Cuántas personas?').getByRole('button', { name: '2' }).click()
  await expect(caja.aviso('Orden creada')).toContainText('Orden enviada a cocina - $500.00')

  await caja.abrirCuenta(/^Mesa 5/)
  const cobro = caja.dialogo(/^Cobrar Mesa 5/)
  await caja.boton('Aplicar descuento').click()
  const descuento = caja.dialogo('Aplicar Descuento')
  await descuento.getByRole('button', { name: '10%' }).click()
  await descuento.getByRole('button', { name: 'Aplicar Descuento' }).click()
  await cobro.getByRole('button', { name: '15%' }).click()
  // The tip is reckoned on what is left after the discount: 500 less 10% is 450, 15% of that is
  // 67.50, together 517.50.
  await expect(cobro).toContainText('Total a Cobrar:$517.50')

  await cobro.getByRole('button', { name: 'Dividir pago' }).click()
  await cobro.getByLabel('Monto de la parte 1').fill('300')
  // The button fills the last part with what the others leave open: 517.50 − 300 = 217.50.
  await cobro.getByRole('button', { name: 'Resto' }).last().click()
  await expect(cobro.getByLabel('Monto de la parte 2')).toHaveValue('217.50')
  await expect(cobro.getByRole('status')).toContainText('Cuadra con el total')

  // Another till sends the table a coffee. Nothing of what was typed is lost, and the guests do not leave without paying it.
  const mesero = await comoPersona((await contratar('mesero', 'Leo Gil')).correo)
  // Reading a single order works because the table has just one so far. It must happen before the
  // coffee is ordered, as a second row would make single() fail.
  const { data: pedido } = await mesero.from('orders').select('table_id').single().throwOnError()
  const { data: cafe } = await mesero.from('products').select('id').eq('name', 'Café').single().throwOnError()
  await mesero
    .rpc('crear_pedido_local', {
      p_branch_id: sucursal,
      p_tipo: 'mesa',
      p_table_id: pedido.table_id,
      p_items: [{ product_id: cafe.id, quantity: 1 }],
      p_clave: 'cafe',
    })
    .throwOnError()
  // The first press must not charge, since the bill has grown since it was opened. It shows the
  // new total and leaves the dialog open for another try.
  await caja.boton('Finalizar Venta').click()
  await expect(cobro.getByRole('alert')).toContainText('Eran $500.00 y ahora son $540.00.')
  // The discount follows the new sum while the tip keeps its amount: 540 less 54 is 486, plus the
  // earlier 67.50 makes 553.50. Tipping 15% anew would give 558.90.
  await expect(cobro).toContainText('Total a Cobrar:$553.50')
  await cobro.getByRole('button', { name: 'Resto' }).last().click()
  await caja.boton('Finalizar Venta').click()
  await expect(caja.aviso('Venta finalizada')).toContainText(
    'Total cobrado: $553.50 (Efectivo $300.00 + Tarjeta Local $253.50)',
  )

  await caja.boton('Retiro').click()
  // The 1,000 the drawer was opened with plus the 300 paid in cash. The 253.50 paid by card must
  // not appear here.
  await expect(caja.dialogo()).toContainText('Efectivo disponible:$1,300.00')
})

test('the till reads its menu once, and opens with the first category alone', async ({ page }) => {
  const { backend, empresa: company_id, atender } = await abrirConMenu({ Café: 38 })
  const { data: postres } = await backend
    .from('categories')
    .insert({ company_id, name: 'Postres', display_order: 9 })
    .select('id')
    .single()
    .throwOnError()
  // Flan belongs to the second category, so it serves as the sign that more than the first
  // category was drawn.
  await backend
    .from('products')
    .insert({ company_id, category_id: postres.id, name: 'Flan', price: 50 })
    .throwOnError()
  const caja = await atender(page, 'cajero')
  await caja.abrir(500)

  // Counting starts after the drawer is open, so it covers what the reload below asks for and not
  // the first visit.
  let lecturas = 0
  page.on('request', (pedida) => {
    if (pedida.url().includes('/menu_para_vender')) lecturas++
  })
  // Watched all the time: a list that is wrong for a moment is enough to press the wrong dish.
  await page.addInitScript({
    content: `new MutationObserver(() => {
      if (document.body?.textContent.includes('Flan')) document.documentElement.dataset.flan = 'visto'
    }).observe(document, { childList: true, subtree: true })`,
  })
  await page.reload()
  await expect(page.getByRole('gridcell', { name: 'Café' })).toBeVisible()
  // Waiting until the network is quiet gives a second reading the time to show up; checked at
  // once, the count could be 1 too early.
  await page.waitForLoadState('networkidle')
  expect(lecturas).toBe(1)
  await expect(page.locator('html')).not.toHaveAttribute('data-flan')
})

test('a coffee for cash is never out of sight on a phone, however many wait', async ({ page }) => {
  const { pedirEnOtroEquipo, atender } = await abrirConMenu({ Café: 38 })
  // Four orders already waiting make the cashier's own number 5, and they fill the small screen
  // that its button has to stay visible on.
  for (let orden = 0; orden < 4; orden++) await pedirEnOtroEquipo('para_llevar')
  await page.setViewportSize({ width: 390, height: 844 })
  const caja = await atender(page, 'cajero')
  await caja.abrir(500)
  await page.getByRole('gridcell', { name: 'Café' }).click()
  await caja.boton(/^Ticket/).click()
  await caja.boton('Llevar').click()
  await caja.boton('Enviar a cocina $38.00').click()

  const enviada = caja.boton(/^Llevar #5/)
  // A ratio of 1 demands that the whole button is within the screen; a sliver at the edge would
  // not do.
  await expect(enviada).toBeInViewport({ ratio: 1 })
  await enviada.click()
  for (const siguiente of ['Efectivo', '$200', 'Finalizar Venta']) {
    await expect(caja.boton(siguiente)).toBeInViewport({ ratio: 1 })
    await caja.boton(siguiente).click()
  }
  await expect(caja.aviso('Venta finalizada')).toContainText('Total cobrado: $38.00 - Efectivo')
  // It is counted out now, and nobody needs it any more once the next dish is pressed.
  const cambio = page.getByRole('status').filter({ hasText: 'Cambio' })
  await expect(cambio).toContainText('$162.00')
  await page.getByRole('gridcell', { name: 'Café' }).click()
  await expect(cambio).toHaveCount(0)
})

test('once the drawer is open, and after each charge, the keys lead to the next dish', async ({ page }) => {
  const { atender } = await abrirConMenu({ Café: 38, Pan: 20 })
  const caja = await atender(page, 'cajero')
  await caja.abrir(500)
  await expect(page.getByLabel('Buscar producto')).toBeFocused()
  await caja.pedirParaLlevar('Café')
  await caja.boton('Enviar a cocina $38.00').click()
  await caja.abrirCuenta(/^Llevar/)
  await caja.boton('Efectivo').click()
  // Nothing is clicked before typing: choosing cash must itself have put the cursor into the
  // amount. 50 − 38 leaves 12 in change.
  await page.keyboard.type('50')
  await expect(caja.dialogo().getByRole('status').filter({ hasText: 'Cambio:' })).toContainText('$12.00')
  await page.keyboard.press('Enter')
  await expect(caja.aviso('Venta finalizada')).toBeVisible()
  await expect(page.getByLabel('Buscar producto')).toBeFocused()
  // The letters go to the search field because the charge has handed the focus back to it. One
  // dish matches, the arrow steps from the field into the grid, and Enter adds it.
  await page.keyboard.type('pan')
  await expect(page.getByRole('gridcell')).toHaveCount(1)
  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('Enter')
  await expect(caja.boton('Enviar a cocina $20.00')).toBeEnabled()
})

test('a member of the club pays a part with their balance, and earns on the rest', async ({ page }) => {
  const { backend, empresa: company_id, atender } = await abrirConMenu({ Banquete: 400 })
  const celular = '5500112233'
  const { data: cliente } = await backend
    .from('customers')
    .insert({ company_id, name: 'Rosa Gil', phone: celular })
    .select('id')
    .single()
    .throwOnError()
  const socio = { company_id, customer_id: cliente.id }
  // Without double days the earnings do not depend on the weekday on which the test runs.
  await backend.from('club_config').update({ dias_dobles: [] }).eq('company_id', company_id).throwOnError()
  await backend
    .from('club_miembros')
    .insert({ ...socio, codigo: 'CL-0000-0001' })
    .throwOnError()
  await backend
    .from('club_movimientos')
    .insert({ ...socio, tipo: 'bono', monto: 300 })
    .throwOnError()

  const caja = await atender(page, 'cajero')
  await caja.abrir(500)
  await caja.pedirParaLlevar('Banquete')
  await caja.boton('Enviar a cocina $400.00').click()
  await caja.abrirCuenta(/^Llevar/)
  await page.getByLabel('Celular o tarjeta').fill(celular)
  await caja.boton('No quiere').click()
  await caja.boton('Usar saldo (hasta $300.00)').click()
  await page.getByLabel('Monto', { exact: true }).fill('100')
  await caja.boton('Enviar por SMS').click()
  await expect(page.getByText('Código enviado al celular que termina en')).toBeVisible()
  // The code is read once the page has said that it was sent; earlier, the message might not be
  // there yet.
  await page.getByLabel('Código 6 dígitos').fill(await codigoRecibido(celular))
  await page.getByRole('button', { name: 'Aplicar', exact: true }).click()
  // 100 of the 400 comes from the balance, so 300 is left in cash. The member earns 5% on those
  // 300, which is 15, and the balance ends at 300 − 100 + 15 = 215.
  await caja.cobrarEnEfectivo(300)
  // Both messages come at once and go again after two seconds.
  await Promise.all([
    expect(caja.aviso('Venta finalizada')).toContainText('Total cobrado: $300.00 - Efectivo'),
    expect(caja.aviso('Ganó $15.00. Su saldo: $215.00.')).toBeVisible(),
  ])
})

test('a cancelled order takes its discount along, and the rest of the table stays on the screen', async ({
  page,
}) => {
  const { pedirEnOtroEquipo, atender } = await abrirConMenu({ Chamorro: 200 })
  // Two orders of 200 on the same table, the first with a discount of 50, so the bill comes to
  // 350.
  await pedirEnOtroEquipo('mesa', 50)
  await pedirEnOtroEquipo('mesa')

  const caja = await atender(page, 'cajero')
  await caja.abrir(500)
  await caja.abrirCuenta(/^Mesa 5/)
  const cobro = caja.dialogo(/^Cobrar Mesa 5/)
  await expect(cobro).toContainText('Total a Cobrar:$350.00')
  await caja.boton('Cancelar pedido').click()
  const cancelacion = caja.dialogo(/^Cancelar pedido/)
  // Without its tick, the order at the full price stays. Cancelling the other removes its 200
  // along with its discount of 50, which leaves 200; a discount left behind would make it 150.
  await cancelacion.getByLabel('$200.00').uncheck()
  await cancelacion.getByRole('button', { name: 'Otro' }).click()
  await cancelacion.getByLabel('Detalle del motivo').fill('Se fueron')
  await cancelacion.getByRole('button', { name: 'Cancelar pedido' }).click()
  await expect(cobro).toContainText('Total a Cobrar:$200.00')
})

test('a ticket stays while its cashier looks at a table’s bill, and nothing in the bar above takes it unasked', async ({
  page,
}) => {
  const { backend, empresa, pedirEnOtroEquipo, atender } = await abrirConMenu({ Café: 38 })
  // A second branch is needed so that the branch menu has something to switch to.
  await backend.from('branches').insert({ company_id: empresa, name: 'Playa', slug: 'playa' }).throwOnError()
  await pedirEnOtroEquipo('mesa')
  const caja = await atender(page, 'admin')
  await caja.abrir(500)
  await caja.ticket.getByRole('button', { name: 'Llevar' }).click()
  await page.getByRole('gridcell', { name: 'Café' }).click()
  await caja.boton('Mesas').click()
  await caja.boton(/^Mesa 5 Ocupada/).click()
  await caja
    .dialogo(/^Cobrar Mesa 5/)
    .getByRole('button', { name: 'Cancelar', exact: true })
    .click()
  await expect(caja.ticket.getByRole('button', { name: 'Llevar', pressed: true })).toBeVisible()

  const pregunta = page.getByRole('alertdialog', { name: '¿Salir de la caja?' })
  // Each pair is a button of the bar and the menu entry that has to follow it. Signing out has no
  // menu, hence the null, which the optional call in the loop passes over.
  const salidas = [
    ['Ir a otra pantalla', page.getByRole('menuitem', { name: 'Clientes' })],
    [/^Sucursal activa/, page.getByRole('menuitemradio', { name: 'Playa' })],
    ['Salir', null],
  ] as const
  for (const [nombre, opcion] of salidas) {
    await caja.boton(nombre).click()
    await opcion?.click()
    await pregunta.getByRole('button', { name: 'Seguir aquí' }).click()
    // A menu left open would cover the bar, and the next round could not press its button.
    await expect(page.getByRole('menu')).toHaveCount(0)
    await expect(caja.boton('Enviar a cocina $38.00')).toBeVisible()
  }
  await caja.boton('Ir a otra pantalla').click()
  await page.getByRole('menuitem', { name: 'Clientes' }).click()
  await pregunta.getByRole('button', { name: 'Salir' }).click()
  await expect(page).toHaveURL(/\/pos\/clientes$/)
})

test('on narrow paper a dish and its amount stay on one line', async ({ page, context }) => {
  // Set on the context, not the page, because the bill opens as a new page and must find printing
  // already switched off there.
  await context.addInitScript({ content: 'window.print = () => {}' })
  const { atender } = await abrirConMenu({ 'Enchiladas de mole negro': 152 })
  const caja = await atender(page, 'cajero')
  await caja.abrir(500)
  await caja.pedirParaLlevar('Enchiladas')
  // The wait for the new page starts before the click, otherwise the page could open unnoticed.
  const [papel] = await Promise.all([context.waitForEvent('page'), caja.boton('Pre-cuenta').click()])
  // 58 mm.
  await papel.setViewportSize({ width: 219, height: 454 })
  const altos = await papel
    .locator('body > div')
    .evaluateAll((renglones) =>
      renglones.map((renglon) => Math.round(renglon.getBoundingClientRect().height)),
    )
  expect(altos).toHaveLength(9)
  // A line that wraps is taller than the others, so one height among all nine means that none has
  // wrapped. Rounding keeps fractions of a pixel from counting as a difference.
  expect(new Set(altos).size).toBe(1)
})

/** The code in the last text message to this number. */
async function codigoRecibido(celular: string): Promise<string> {
  // Each text message is a file in this folder. Sorting by name has to match the order of sending,
  // because the last match is taken as the newest.
  const buzon = join(process.env.DATOS_DE_RECORRIDOS ?? '', 'sms')
  const mensajes = await Promise.all(
    (await readdir(buzon)).sort().map((archivo) => readFile(join(buzon, archivo), 'utf8')),
  )
  const ultimo = mensajes.findLast((mensaje) => mensaje.startsWith(`Para: ${celular}`)) ?? ''
  // The code is the first group of exactly six digits; the word boundaries keep it from being cut
  // out of the ten digits of the phone number. With no message or no code the result is empty.
  return /\b\d{6}\b/.exec(ultimo)?.[0] ?? ''
}

test('who orders by phone is told the fee that the branch asks now, and owes no other', async ({ page }) => {
  const { backend, sucursal, atender, ventas } = await abrirConMenu({ Pozole: 145 })
  const caja = await atender(page, 'cajero')
  await caja.abrir(500)
  // Changed in the office while the till stands open.
  await backend
    .from('business_settings')
    .update({ delivery_fee: 35 })
    .eq('branch_id', sucursal)
    .throwOnError()
  await page.getByRole('gridcell', { name: 'Pozole' }).click()
  await caja.ticket.getByRole('button', { name: 'Domicilio' }).click()
  await page.getByLabel('Número de Teléfono').fill('5512345678')
  await caja.boton('Buscar').click()
  await page.getByLabel('Nombre del Cliente').fill('Ana Ruiz')
  await caja.boton('Registrar y Continuar').click()
  await page.getByLabel('Dirección *').fill('Orizaba 10')
  await caja.boton('Confirmar Dirección').click()
  // 145 for the dish plus the new fee of 35. The till was opened before the change, so the fee
  // must have been read again since.
  await expect(caja.boton('Enviar a cocina $180.00')).toBeVisible()
  // Begun anew it is still a delivery.
  await caja.boton('Limpiar').click()
  await caja.boton('Borrar Todo').click()
  await page.getByRole('gridcell', { name: 'Pozole' }).click()
  // Clearing has removed the customer but not the kind of order, so the total has the fee again
  // and the first press asks for the phone number. The customer is known by now, and the address
  // can be picked.
  await caja.boton('Enviar a cocina $180.00').click()
  await page.getByLabel('Número de Teléfono').fill('5512345678')
  await caja.boton('Buscar').click()
  await caja.boton(/Orizaba 10/).click()
  await caja.boton('Enviar a cocina $180.00').click()
  await expect(caja.aviso('$180.00 (incluye envío de $35.00)')).toBeVisible()
  // One row proves that the press which led to the questions sent no order of its own.
  expect(await ventas()).toEqual([{ status: 'pendiente', total: 180 }])
})
