/*
 * Walks customers through the ordering site in a browser, from the menu to an order that is picked
 * up, paid by card or tied to a new account, and compares what the pages say with the rows in the
 * database. Each test opens a restaurant with a priced menu, changes its data straight through the
 * backend client, and then drives the page. Trouble is staged on purpose: answers lost on the
 * line, two tabs pressing at once, a payment made by a customer who does not come back. The steps
 * lean on what earlier ones left in the browser, such as a cart, a name or an open payment, so
 * their order matters.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, type Page, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'
import { abrirExpedidor } from './apoyo/cocina.ts'
import { abrirLinea } from './apoyo/linea.ts'

/**
 * A string matches any part of the name, whatever the case, while a press fails when two buttons
 * match. That is why some callers pass an anchored pattern.
 */
const boton = (page: Page, nombre: string | RegExp) => page.getByRole('button', { name: nombre })

/**
 * Fills the two fields and presses nothing: going on is left to the caller.
 */
async function presentarse(page: Page, nombre: string, telefono: string): Promise<void> {
  await page.getByLabel('Tu nombre').fill(nombre)
  await page.getByLabel('WhatsApp (10 dígitos)').fill(telefono)
}

/** Puts one of each dish into the cart, and goes on to the checkout. */
async function llenarCarrito(page: Page, sitio: string, platillos: readonly string[]): Promise<void> {
  for (const platillo of platillos) {
    // Every dish begins at the menu again, because after adding one the page shows the cart's
    // article instead.
    await page.goto(`${sitio}/menu`)
    // A dish in today's promotion stands there, too.
    await boton(page, `Ver ${platillo}`).first().click()
    // The price follows the dot, so the pattern fits a dish of any price.
    await boton(page, /^Agregar · /).click()
    // Without this wait the next page load could overtake the adding, and the dish would be
    // missing from the cart.
    await expect(page.getByRole('article', { name: platillo })).toBeVisible()
  }
  await page.getByRole('link', { name: 'Continuar al pedido' }).click()
}

test.describe('on a phone', () => {
  // At this width the checkout is walked in steps, each left with "Continuar"; the tests outside
  // this group fill it in without that button.
  test.use({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })

  test('a guest orders once, though the answer got lost, and sees when to come by', async ({
    page,
    browser,
  }) => {
    const restaurante = await abrirConMenu({ Ramen: 80, Agua: 20 })
    const { backend, empresa, sitio, sucursal } = restaurante
    const { data: ramen } = await backend
      .from('products')
      .select('id')
      .eq('company_id', empresa)
      .eq('name', 'Ramen')
      .single()
      .throwOnError()
    // Both proteins cost something other than the dish's own 80, so the prices expected below show
    // which number was used.
    await backend
      .from('product_proteins')
      .insert([
        { company_id: empresa, product_id: ramen.id, name: 'Pollo', price: 89.5 },
        { company_id: empresa, product_id: ramen.id, name: 'Res', price: 99 },
      ])
      .throwOnError()
    // The site is visited through this line from the start, so that the answers to chosen calls
    // can be lost later on.
    const linea = await abrirLinea()
    await page.goto(`${linea.hacia(sitio)}/menu`)
    // The lowest protein price counts, 89.50 out of 89.50 and 99, and not the 80 of the dish
    // itself.
    await expect(boton(page, 'Ver Ramen')).toHaveAccessibleDescription(/Desde \$89\.50/)
    // Before the scripts have come, what is pressed there leads on, and "Agregar uno" counts nothing yet.
    await expect(page.locator('#primera-vista')).toHaveCount(0)
    await boton(page, 'Ver Ramen').click()
    await page.getByText('Pollo').click()
    // One is chosen to begin with, so two presses make three: 3 × 89.50 = 268.50.
    await boton(page, 'Agregar uno').click()
    await boton(page, 'Agregar uno').click()
    await boton(page, 'Agregar · $268.50').click()
    await page.getByRole('link', { name: 'Continuar al pedido' }).click()

    // An empty name must hold the guest back, and the reason has to be tied to the field, where a
    // screen reader finds it.
    await boton(page, 'Continuar').click()
    await expect(page.getByLabel('Tu nombre')).toHaveAccessibleDescription(
      'Escribe tu nombre para el pedido.',
    )
    // Typed with country code and spaces; the saved order further down holds the bare ten digits,
    // 5512345678.
    await presentarse(page, 'Ana Ruiz', '+52 55 1234 5678')
    await boton(page, 'Continuar').click()
    await page.getByLabel('Notas para la cocina').fill('Sin cebollín')
    await boton(page, 'Continuar').click()
    // The phone's own way back is a step of the order.
    await page.goBack()
    await expect(page.getByLabel('Notas para la cocina')).toHaveValue('Sin cebollín')
    // The first press repeats the step that going back undid, the second one reaches the
    // confirmation.
    await boton(page, 'Continuar').click()
    await boton(page, 'Continuar').click()

    const confirmar = boton(page, 'Confirmar pedido · $268.50')
    // Set just before the press, and for this call alone, so that the pages before it load
    // undisturbed.
    linea.poner('pierdeRespuesta', /guest_order/)
    await confirmar.click()
    await expect(page.getByText('No hubo respuesta. Inténtalo otra vez')).toBeVisible()
    linea.poner('pasa')
    // The same cart is sent a second time, as a guest would do who saw no answer.
    await confirmar.click()
    // Whoever listens hears it too, and does not order again.
    await expect(page.getByRole('heading', { name: '¡Pedido realizado!' })).toBeFocused()
    await expect(page).toHaveTitle(/Pedido realizado/)
    const leer = async () => {
      const consulta = backend
        .from('orders')
        .select('id, total, notes, customer_phone')
        .eq('branch_id', sucursal)
      return (await consulta.throwOnError()).data
    }
    const pedidos = await leer()
    // The comparison takes in the whole list, so a second row from the second press would fail it.
    // The total is again 3 × 89.50.
    expect(pedidos).toEqual([
      { id: expect.any(String), total: 268.5, notes: 'Sin cebollín', customer_phone: '5512345678' },
    ])

    // Nobody has to keep the link: the device knows the order of a guest.
    await page.reload()
    await page.getByRole('link', { name: 'Ver mis pedidos' }).click()
    await page.getByRole('link', { name: 'Seguir mi pedido' }).click()
    await expect(page.getByRole('heading', { name: 'Ana, recibimos tu pedido' })).toBeVisible()
    // The current stage is told by the attribute, so it does not depend on colour alone.
    await expect(page.getByRole('listitem').filter({ hasText: 'Recibido' })).toHaveAttribute(
      'aria-current',
      'step',
    )
    // Paid before it is cooked, which is no reason to wish anybody a good meal.
    await backend
      .from('orders')
      .update({ status: 'pagado', paid_at: new Date().toISOString() })
      .eq('id', pedidos[0]?.id ?? '')
      .throwOnError()
    const cocina = await abrirExpedidor(browser, restaurante)
    await boton(cocina, 'Listo').click()
    // The guest's page is not reloaded in between: the news from the kitchen has to reach it by
    // itself, for which it gets more time.
    await expect(page.getByText('Ana, tu pedido está listo para recoger')).toBeVisible({ timeout: 10_000 })

    // A locked phone loads the page anew: it must not offer again what the kitchen cooks already.
    await llenarCarrito(page, linea.hacia(sitio), ['Agua'])
    // Name and phone are not typed again. The three steps can be passed as they are, because the
    // first order left them filled in.
    for (let paso = 0; paso < 3; paso++) await boton(page, 'Continuar').click()
    linea.poner('pierdeRespuesta', /guest_order/)
    await boton(page, /^Confirmar pedido/).click()
    await expect(page.getByText('No hubo respuesta. Inténtalo otra vez')).toBeVisible()
    await page.reload()
    await expect(page.getByRole('heading', { name: /^Ana, .*tu pedido/ })).toBeVisible()
    // One order for each cart: the reload has neither lost the second one nor sent it twice.
    expect(await leer()).toHaveLength(2)
  })
})

test('a promotion is paid at the branch; a card is charged once, whatever the customer does after paying', async ({
  page,
  context,
}) => {
  // Together 240. Three for two takes off the cheapest, 60, and leaves the 180 that the button
  // shows.
  const menu = { Pizza: 100, Pasta: 80, Ensalada: 60 }
  const { backend, empresa, categoria, sitio, sucursal } = await abrirConMenu(menu)
  // With cards switched on, a missing card button can be put down to the promotion and not to the
  // settings.
  await backend
    .from('company_integrations')
    .insert({
      company_id: empresa,
      provider: 'stripe',
      enabled: true,
      config: { account_id: 'acct_prueba_pedir' },
    })
    .throwOnError()
  const { data: promo } = await backend
    .from('promotions')
    .insert({ company_id: empresa, name: 'Martes 3x2', promotion_type: 'discount_cheapest' })
    .select('id')
    .single()
    .throwOnError()
  // Three dishes of the category are needed, which is just what the menu holds; a single pizza
  // later on stays outside the promotion.
  await backend
    .from('promotion_items')
    .insert({ company_id: empresa, promotion_id: promo.id, category_id: categoria, quantity: 3 })
    .throwOnError()
  // Sorted by time of creation, since the expectations below compare by position: first the
  // promotion, then the card.
  const pedidos = async () => {
    const consulta = backend
      .from('orders')
      .select('total, discount_amount, paid_online')
      .eq('branch_id', sucursal)
      .order('created_at')
    return (await consulta.throwOnError()).data
  }

  await llenarCarrito(page, sitio, Object.keys(menu))
  await expect(page.getByText('Con Martes 3x2, el pago es al recoger en sucursal.')).toBeVisible()
  await expect(boton(page, 'Pagar al recoger en sucursal')).toBeVisible()
  // A hidden button is also what a page shows that has not loaded yet, so this check has to come
  // after the two visible ones.
  await expect(boton(page, /con tarjeta/)).toBeHidden()
  // What is missing stands far above the button.
  await boton(page, 'Confirmar pedido · $180.00').click()
  await expect(page.getByLabel('Tu nombre')).toBeFocused()
  await presentarse(page, 'Beto Salas', '5587654321')
  // Another tab holds the same cart, and sends it at the same moment.
  const gemela = await context.newPage()
  // Pages of one context share their storage, so the cart is here already; the contact details are
  // typed again, as nothing has been ordered yet.
  await gemela.goto(`${sitio}/checkout`)
  await presentarse(gemela, 'Beto Salas', '5587654321')
  const confirmar = 'Confirmar pedido · $180.00'
  // The events sent below do not wait for a button to be enabled, as a click would, so this has to
  // be made sure of first.
  await expect(boton(gemela, confirmar)).toBeEnabled()
  // Both are at hand before either is pressed: the one that is slower finds its cart emptied by the other.
  const botones = await Promise.all(
    [page, gemela].map((pestana) => boton(pestana, confirmar).elementHandle()),
  )
  await Promise.all(botones.map((cual) => cual?.dispatchEvent('click')))
  // On a busy machine one tab has ordered before the other one feels its press.
  const dicho = /^(¡Pedido realizado!|Tu carrito está vacío)$/
  // Each tab has to arrive at one of the two headings. Both may report success, so it is the row
  // count below that proves a single order.
  const dichos = await Promise.all(
    [page, gemela].map((pestana) => pestana.getByRole('heading', { name: dicho }).textContent()),
  )
  expect(dichos).toContain('¡Pedido realizado!')
  await gemela.close()
  // The total is stored before the discount: 240 with 60 off is the 180 that he pays.
  const conPromo = { total: 240, discount_amount: 60, paid_online: false }
  expect(await pedidos()).toEqual([conPromo])

  await llenarCarrito(page, sitio, ['Pizza'])
  await expect(page.getByLabel('Tu nombre')).toHaveValue('Beto Salas')
  await boton(page, /Pagar ahora con tarjeta/).click()
  await page.getByLabel('Notas para la cocina').fill('Bien dorada')
  // Looked up anew at each use, so it still serves after leaving the page and coming back, as long
  // as the button says $100.00.
  const pagar = boton(page, 'Pagar con tarjeta · $100.00')
  await pagar.click()
  await boton(page, /Cancelar|Volver/)
    .or(page.getByRole('link', { name: /Cancelar|Volver/ }))
    .click()
  await expect(page.getByText(/El pago con tarjeta se canceló/)).toBeVisible()
  // The whole address is compared, so nothing about the cancelled payment may be left hanging on
  // it.
  await expect(page).toHaveURL(`${sitio}/checkout`)
  await expect(page.getByLabel('Notas para la cocina')).toHaveValue('Bien dorada')
  // Left with the browser's own button, the payment page has ended too.
  await pagar.click()
  await page.waitForURL(/pagar/)
  // Swaps what stands between the slashes and the port's colon, and keeps port and path: the
  // request is made by the test's own process and not by the browser.
  const dejada = page.url().replace(/\/\/[^:]+/, '//127.0.0.1')
  await page.goBack()
  await expect(pagar).toBeEnabled()
  await expect.poll(async () => (await fetch(dejada)).text()).toContain('Esta página ya venció')
  // A price rises while he stands on the last step.
  const subir = (price: number) =>
    backend.from('products').update({ price }).eq('company_id', empresa).eq('name', 'Pizza').throwOnError()
  // The query is sent when it is awaited, so a call without "await" would change no price.
  await subir(120)
  // The button still says $100.00 here. He must neither pay the old price nor be charged the new
  // one unasked.
  await pagar.click()
  await expect(page.getByRole('alertdialog', { name: 'Ahora son $120.00' })).toBeVisible()
  await boton(page, 'Revisar mi pedido').click()
  await expect(boton(page, 'Pagar con tarjeta · $120.00')).toBeVisible()
  await expect(page.getByText('Pizza ahora cuesta $120.00.')).toBeVisible()
  await subir(100)
  // The page has to read the lowered price, or the button would keep its $120.00 and no longer be
  // found.
  await page.reload()
  await pagar.click()
  await page.waitForURL(/pagar/)
  // The phone dies in the moment of paying. The cart is as it was, and he believes that nothing came of it.
  const pagarSinVolver = (pestana: Page) =>
    fetch(pestana.url().replace(/\/\/[^:]+/, '//127.0.0.1'), {
      method: 'POST',
      redirect: 'manual',
      body: new URLSearchParams(),
    })
  // Pays with a plain request in place of a press. The redirect that would lead him back is not
  // followed, so the browser learns nothing of it.
  await pagarSinVolver(page)
  // The order has to come about without the customer's page, which is closed only after it is
  // there.
  await expect.poll(pedidos).toHaveLength(2)
  await page.close()
  const otra = await context.newPage()
  await otra.goto(`${sitio}/checkout`)
  await expect(otra.getByText('Beto, recibimos tu pedido')).toBeVisible()
  // Still two rows: opening the checkout with the old cart has found the paid order and made no
  // further one.
  expect(await pedidos()).toEqual([conPromo, { total: 100, discount_amount: 0, paid_online: true }])
  await otra.goto(`${sitio}/checkout`)
  await expect(otra.getByRole('heading', { name: 'Tu carrito está vacío' })).toBeVisible()

  // Whoever orders something else after it must not be led to a page that thanks him: his salad would be ordered nowhere.
  await llenarCarrito(otra, sitio, ['Pizza'])
  await boton(otra, /Pagar ahora con tarjeta/).click()
  await boton(otra, /^Pagar con tarjeta/).click()
  await otra.waitForURL(/pagar/)
  await pagarSinVolver(otra)
  await llenarCarrito(otra, sitio, ['Ensalada'])
  await expect(otra.getByText('El pedido anterior, a nombre de Beto Salas, quedó pagado')).toBeVisible()
  // Only the salad is left to pay. With the paid pizza still in the cart it would be 160.
  await expect(boton(otra, /· \$60\.00$/)).toBeVisible()
  await otra.getByRole('link', { name: 'Seguir ese pedido' }).click()
  await expect(otra.getByText('Beto, recibimos tu pedido')).toBeVisible()

  // Nor is it missing where he looks for what he has ordered.
  await otra.goto(`${sitio}/checkout`)
  // The salad is still in the cart, and the card still chosen, so paying takes a single press.
  await boton(otra, /^Pagar con tarjeta/).click()
  await otra.waitForURL(/pagar/)
  await pagarSinVolver(otra)
  // Goes straight to the list without passing the checkout, so the list has to find the paid order
  // by itself.
  await otra.goto(`${sitio}/mis-pedidos`)
  await expect(otra.getByText('1× Ensalada')).toBeVisible()
})

/**
 * A square reaching 0.1 degrees to each side of its centre: around 19.5 it spans the latitudes
 * 19.4 to 19.6. The corners go around in order; swapping two of them would make the outline cross
 * itself.
 */
const cuadro = (norte: number, este: number) => [
  { lat: norte - 0.1, lng: este - 0.1 },
  { lat: norte - 0.1, lng: este + 0.1 },
  { lat: norte + 0.1, lng: este + 0.1 },
  { lat: norte + 0.1, lng: este - 0.1 },
]

test('the branch that covers the address makes the order, and a guest becomes a customer with it', async ({
  page,
}) => {
  const { backend, empresa, sitio, sucursal } = await abrirConMenu({ Paella: 300 })
  const { data: norte } = await backend
    .from('branches')
    .insert({
      company_id: empresa,
      name: 'Norte',
      slug: 'norte',
      display_order: -1,
      delivery_zone: cuadro(19.5, -99.1),
    })
    .select('id')
    .single()
    .throwOnError()
  // This square spans 19.3 to 19.5 and overlaps the one of Norte. The address at 19.42 lies in
  // both, but 0.02 from this centre and 0.08 from the other, and the page is expected to name
  // Centro.
  await backend
    .from('branches')
    .update({ delivery_zone: cuadro(19.4, -99.1) })
    .eq('id', sucursal)
    .throwOnError()
  // Open nearly around the clock, so that the result does not hang on the hour of the run. An
  // update that matches no row raises no error, so the branch must have its settings row by now.
  await backend
    .from('business_settings')
    .update({ web_enabled: true, web_open_time: '00:00', web_close_time: '23:59' })
    .eq('branch_id', norte.id)
    .throwOnError()
  await backend
    .from('company_integrations')
    .insert({
      company_id: empresa,
      provider: 'labsmobile',
      enabled: true,
      config: { verify_signup: true, username: 'una' },
      secret_hint: { token: { set: true } },
    })
    .throwOnError()
  // Ten percent of the 300 is 30, hence the 270 on the button that creates the account.
  await backend
    .from('cupones')
    .insert({ company_id: empresa, codigo: 'HOLA10', porcentaje: 10, es_bienvenida: true })
    .throwOnError()
  // What a map service would say.
  await page.route('**/public-menu?action=ubicar**', (ruta) => {
    // An address beginning with "Cerca" is put at 19.42, inside both squares; any other lands at
    // 20, north of the 19.6 where the upper one ends.
    const cerca = ruta.request().postDataJSON().address.startsWith('Cerca')
    return ruta.fulfill({ json: { encontrada: true, lat: cerca ? 19.42 : 20, lng: -99.1 } })
  })
  const fueraDeZona = async () => {
    const consulta = backend.from('coverage_misses').select('address').eq('company_id', empresa)
    return (await consulta.throwOnError()).data
  }
  const direccion = page.getByLabel('Calle, número, colonia…')

  await llenarCarrito(page, sitio, ['Paella'])
  await presentarse(page, 'Carla Soto', '5511112222')
  await boton(page, 'A domicilio').click()
  // Looked up as soon as the field is left.
  await direccion.fill('Lejos 9')
  await direccion.press('Tab')
  await expect(boton(page, 'Fuera de la zona de reparto')).toBeDisabled()
  await direccion.fill('Cerca 5')
  await direccion.press('Tab')
  await expect(page.getByText('Tu pedido lo prepara Centro')).toBeVisible()
  await expect(page.getByText('Dentro de la zona de reparto')).toBeVisible()

  await boton(page, 'Recoger').click()
  // Norte is picked by hand, although Centro was offered for the delivery, so the order's branch
  // shows that the choice counts. With "force" the radio need not be uncovered.
  await page.getByRole('radio', { name: 'Norte, abierta' }).check({ force: true })
  await page.getByText('Aprovecha: crea tu cuenta y ahorra 10% en este pedido').click()
  // This address must belong to an account already, or the refusal expected below would not come.
  await page.getByLabel('Tu correo').fill('admin@demo.test')
  await page.getByLabel('Crea una contraseña (mín. 6)').fill('secreta')
  await boton(page, 'Enviar código por SMS').click()
  const codigo = page.getByLabel('Código de 6 dígitos que te llegó por SMS')
  const crear = boton(page, 'Crear cuenta y confirmar pedido · $270.00')
  await codigo.fill('000000')
  await crear.click()
  await expect(page.getByText('Código incorrecto')).toBeVisible()
  await codigo.fill(codigoMandadoA('5511112222'))
  await crear.click()
  await expect(
    page.getByText('Ese correo ya tiene cuenta. Inicia sesión para usar tus beneficios.'),
  ).toBeVisible()
  // The code is not asked for again, so the refused address must not have used it up. The company
  // in the new address keeps runs on one database apart.
  await page.getByLabel('Tu correo').fill(`carla-${empresa}@recorrido.test`)
  await crear.click()
  await expect(page.getByRole('link', { name: 'Seguir mi pedido' })).toHaveAttribute('href', /^\/pedido\//)
  const { data: pedidos } = await backend
    .from('orders')
    .select('branch_id, total, discount_amount')
    .eq('company_id', empresa)
    .throwOnError()
  expect(pedidos).toEqual([{ branch_id: norte.id, total: 300, discount_amount: 30 }])

  // From now on the restaurant learns where she would have ordered to.
  expect(await fueraDeZona()).toEqual([])
  await llenarCarrito(page, sitio, ['Paella'])
  await boton(page, 'A domicilio').click()
  await direccion.fill('Lejos 9')
  await direccion.press('Tab')
  await expect(boton(page, 'Fuera de la zona de reparto')).toBeDisabled()
  // The record may arrive later than the button's text, hence the repeated reading.
  await expect.poll(fueraDeZona).toEqual([{ address: 'Lejos 9' }])
})

/**
 * Looks through the messages written to disk and returns the six digits in front of " es tu
 * código"; the word boundaries keep it from cutting six digits out of a longer number. It reads
 * once, without waiting, so the message must be there already, and takes the first that mentions
 * the number, so a number should get just one. Without a match the result is empty; a missing
 * folder throws.
 */
function codigoMandadoA(telefono: string): string {
  const carpeta = join(process.env.DATOS_DE_RECORRIDOS ?? '', 'sms')
  const mensajes = readdirSync(carpeta).map((archivo) => readFileSync(join(carpeta, archivo), 'utf8'))
  return /\b\d{6}\b(?= es tu código)/.exec(mensajes.find((uno) => uno.includes(telefono)) ?? '')?.[0] ?? ''
}
