/*
 * Drives the kitchen screen in a browser while the tests change orders, dishes and areas straight
 * in the database, and checks what the cooks get to see. servirMesa lays the rounds and comanda
 * finds a table's card on the page. The first test passes the page's traffic through a line that
 * can be cut, while its own database writes go on beside it. The other two follow the expeditor,
 * who crosses rounds off and reopens them, and the secrecy of the areas' PINs.
 */
import { expect, type Page, test } from '@playwright/test'
import { teclearPin } from './apoyo/cocina.ts'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

type Restaurante = Awaited<ReturnType<typeof abrirRestaurante>>

/** A table with one round: three tacos and a soup. */
async function servirMesa({ backend, empresa, sucursal }: Restaurante, mesa: number) {
  // Table, order and dishes go in one after the other, because each needs the id of the one
  // before.
  const { data: tabla } = await backend
    .from('restaurant_tables')
    .insert({ branch_id: sucursal, table_number: mesa })
    .select('id')
    .single()
    .throwOnError()
  const { data: pedido } = await backend
    .from('orders')
    .insert({
      company_id: empresa,
      branch_id: sucursal,
      table_id: tabla.id,
      order_type: 'dine_in',
      total: 100,
    })
    .select('id')
    .single()
    .throwOnError()
  // Both dishes carry the order's id as batch_id, which makes them one round. The subtotal follows
  // the quantity: three tacos at 20 are 60.
  const renglon = (product_name: string, quantity: number) => ({
    order_id: pedido.id,
    company_id: empresa,
    branch_id: sucursal,
    batch_id: pedido.id,
    product_name,
    quantity,
    unit_price: 20,
    subtotal: 20 * quantity,
  })
  const { data: renglones } = await backend
    .from('order_items')
    .insert([
      renglon('Taco', 3),
      renglon('Sopa de tortilla con aguacate, queso fresco, crema y chile pasilla', 1),
    ])
    .select('id')
    .throwOnError()
  // The ids are taken by position, so they stand for tacos and soup in the order of the insert
  // above.
  const [tacos = '', sopa = ''] = renglones.map(({ id }) => id)
  return { pedido: pedido.id, tacos, sopa }
}

/**
 * The text filter matches any part of the card, so "MESA 4" would also find a table 40. The tests
 * keep to one-digit tables for that reason.
 */
const comanda = (page: Page, mesa: number) =>
  page
    .getByRole('main')
    .getByRole('listitem')
    .filter({ hasText: `MESA ${mesa}` })

test('the kitchen is told what it need not cook any more, and nothing of the sort when the line dies', async ({
  page,
}) => {
  const restaurante = await abrirRestaurante()
  const { backend, empresa: company_id, sitio, sucursal, contratar, entrar } = restaurante
  const area = (name: string, pin_code: string) => ({ branch_id: sucursal, name, pin_code })
  // Parrilla's PIN opens the screen of this test. Barra exists to own a dish that Parrilla must
  // not show.
  await backend.from('work_areas').insert(area('Parrilla', '1234')).throwOnError()
  const { data: barra } = await backend
    .from('work_areas')
    .insert(area('Barra', '5678'))
    .select('id')
    .single()
    .throwOnError()
  const { data: categoria } = await backend
    .from('categories')
    .insert({ company_id, name: 'Bebidas' })
    .select('id')
    .single()
    .throwOnError()
  const { data: agua } = await backend
    .from('products')
    .insert({ company_id, category_id: categoria.id, name: 'Agua', price: 20, work_area_id: barra.id })
    .select('id')
    .single()
    .throwOnError()
  const { tacos, sopa } = await servirMesa(restaurante, 4)
  // The soup becomes water of the bar. The tacos keep no product and so no area, and show in
  // Parrilla all the same.
  await backend
    .from('order_items')
    .update({ product_id: agua.id, product_name: 'Agua' })
    .eq('id', sopa)
    .throwOnError()
  // The page is opened at the line's address and the backend client is not, so poner cuts off the
  // screen while the test can still write.
  const linea = await abrirLinea()
  const casa = linea.hacia(sitio)
  await entrar(page, (await contratar('cocinero', 'Beto Luna')).correo, casa)
  await page.goto(`${casa}/pos/cocina?pantalla=1`)
  await teclearPin(page, '1234')
  const cuenta = comanda(page, 4)
  await expect(cuenta).toContainText('3x Taco')
  await expect(cuenta).not.toContainText('Agua')
  // The bar goes home, and its drinks are everybody's.
  await backend.from('work_areas').update({ is_active: false }).eq('id', barra.id).throwOnError()
  await expect(cuenta).toContainText('1x Agua')
  // A new version waits in the bar: over it, it would hide what is pressed there.
  await page.route('**/pos?v=*', (ruta) => ruta.fulfill({ body: '/assets/index-otra.js' }))
  // The focus event makes the page ask for its version again, and the route above answers with
  // another script name than the one it runs.
  await page.evaluate(`window.dispatchEvent(new Event('focus'))`)
  await expect(page.getByRole('banner').getByRole('button', { name: 'Recargar' })).toBeVisible()

  // Going from 3 to 1 cancels the difference, so the notice has to say 2x Taco while the card goes
  // on with 1x.
  await backend.from('order_items').update({ quantity: 1 }).eq('id', tacos).throwOnError()
  await expect(page.getByText('Platillo cancelado')).toBeVisible()
  await expect(page.getByText('2x Taco · Mesa 4. Ya no lo prepares.')).toBeVisible()
  await expect(page.getByText('toca la pantalla para silenciar')).toBeVisible()
  // Also at a press that goes on to move the page.
  await page.getByRole('heading', { name: 'Parrilla' }).hover()
  // The button is held down while the check runs: the alarm must stop at the press, without
  // waiting for a release or a click.
  await page.mouse.down()
  await expect(page.getByText('toca la pantalla para silenciar')).toBeHidden()
  await page.mouse.up()
  await expect(cuenta).toContainText('1x Taco')
  await expect(cuenta).toContainText('Cancelado')

  linea.poner('rechaza')
  await expect(page.getByText('Sin conexión, reintentando…')).toBeVisible()
  // With the line dead the dishes already read stay on the card; an emptied screen would look like
  // a cancelled round.
  await expect(cuenta).toContainText('1x Agua')
  // Served while the screen is cut off, so table 5 can appear later only if the page reads again
  // what it missed.
  const { pedido: nuevo } = await servirMesa(restaurante, 5)
  linea.poner('pasa')
  await expect(comanda(page, 5)).toBeVisible({ timeout: 20_000 })
  await expect(page.getByText('Sin conexión, reintentando…')).toBeHidden()

  // Charged hours ago it leaves the screen, and was not cancelled.
  await expect(page.getByText('Platillo cancelado')).toBeHidden({ timeout: 15_000 })
  // Four hours back, as 4 times 3,600,000 milliseconds. The order gets this time first and its
  // dishes later, to show that the age of the dishes is what takes the card away.
  const haceRato = new Date(Date.now() - 4 * 3_600_000).toISOString()
  await backend
    .from('orders')
    .update({ status: 'pagado', paid_at: haceRato, created_at: haceRato })
    .eq('id', nuevo)
    .throwOnError()
  // Its round has only just come, however long the guests have been sitting there.
  await expect(comanda(page, 5)).toContainText('Cobrada')
  await backend.from('order_items').update({ created_at: haceRato }).eq('order_id', nuevo).throwOnError()
  await expect(comanda(page, 5)).toBeHidden()
  // The one match is the mark on table 4's card. Had table 5 been taken for cancelled, its notice
  // would add another.
  await expect(page.getByText(/cancelado/i)).toHaveCount(1)
  await linea.cerrar()
})

test('whoever hands the dishes out crosses them off, and brings a round back that was finished too soon', async ({
  page,
}) => {
  const restaurante = await abrirRestaurante()
  const { backend, sitio, sucursal, contratar, entrar } = restaurante
  // Served in the order 4, 5, 6, 7, which is the order the cards are expected to follow on the
  // screen.
  const { pedido } = await servirMesa(restaurante, 4)
  await servirMesa(restaurante, 5)
  await servirMesa(restaurante, 6)
  await servirMesa(restaurante, 7)
  await backend.from('orders').update({ notes: 'Es cumpleaños: todo junto' }).eq('id', pedido).throwOnError()
  const { correo } = await contratar('admin', 'Ana Ríos')
  await entrar(page, correo)
  await page.goto(`${sitio}/pos/areas-admin`)
  await page.getByLabel('PIN del expedidor').fill('5555')
  await page.getByRole('button', { name: 'Cambiar', exact: true }).last().click()
  await expect(page.getByText('PIN actualizado.')).toBeVisible()

  await page.goto(`${sitio}/pos/cocina?pantalla=1`)
  await teclearPin(page, '5555')
  const mesa = (numero: number) => comanda(page, numero)
  // The rows read in the list's order, and a short round leaves no hole under it, however long the one beside it is.
  await page.setViewportSize({ width: 600, height: 900 })
  const caja = async (numero: number) => (await mesa(numero).boundingBox()) ?? { x: 0, y: 0, height: 0 }
  // At this width there are two columns: 4 and 6 share the left edge of one, 5 and 7 that of the
  // other. Table 4 is taller because of its note, yet 7 must start less than 16 pixels under 5. It
  // is tried again until the layout has settled.
  await expect(async () => {
    const [corta, siguiente] = [await caja(5), await caja(7)]
    expect([siguiente.x, (await caja(6)).x]).toEqual([corta.x, (await caja(4)).x])
    expect(siguiente.y - corta.y - corta.height).toBeLessThan(16)
  }).toPass()
  // On a low screen a long round scrolls, and no dish is written over the next one.
  await page.setViewportSize({ width: 1024, height: 300 })
  await expect(mesa(4).locator('label')).toHaveCount(2)
  // A label whose content is higher than its own box would spill over the next dish; scrollHeight
  // against clientHeight shows that.
  const caben = await mesa(4)
    .locator('label')
    .evaluateAll((platillos) => platillos.map((platillo) => platillo.scrollHeight <= platillo.clientHeight))
  expect(caben).toEqual([true, true])
  await mesa(4).getByText('3x Taco').click()
  await expect(mesa(4).getByRole('checkbox', { name: '3x Taco' })).toBeChecked()
  await page.getByRole('button', { name: 'Listo' }).click()
  await expect(mesa(4)).toBeHidden()
  await expect(page.getByText('1 / 3')).toBeVisible()
  // The focus moves on to the next round, so that the expeditor can go on without reaching for the
  // screen.
  await expect(mesa(5).getByRole('button')).toBeFocused()
  // With head set, the query brings back the count and no rows.
  const tachados = async () =>
    (
      await backend
        .from('kitchen_crossed_items')
        .select('*', { count: 'exact', head: true })
        .eq('branch_id', sucursal)
    ).count
  // One dish was ticked and two are crossed off: Listo also finishes the soup that nobody had
  // touched.
  await expect.poll(tachados).toBe(2)

  // Charged meanwhile, as many counters do before anything is cooked.
  await backend
    .from('orders')
    .update({ status: 'pagado', paid_at: new Date().toISOString() })
    .eq('id', pedido)
    .throwOnError()
  await page.reload()
  await page.getByRole('button', { name: 'Reabrir' }).click()
  // The label counts lines, not pieces: three tacos and a soup are 2 productos.
  await page.getByRole('button', { name: 'Mesa 4 2 productos' }).click()
  // Reopening takes the crosses back, also on an order that has been paid and after the page was
  // loaded anew.
  await expect(mesa(4).getByRole('checkbox', { name: '3x Taco' })).not.toBeChecked()
})

test("the PINs of a kitchen are the administration's", async ({ page }) => {
  const { backend, comoPersona, sitio, sucursal, contratar, entrar } = await abrirRestaurante()
  const admin = await contratar('admin', 'Ana Ríos')
  const mesero = await contratar('mesero', 'Iker Sosa')
  await entrar(page, admin.correo)
  await page.goto(`${sitio}/pos/areas-admin`)
  await page.getByRole('button', { name: 'Crear primera área' }).click()
  await page.getByLabel('Nombre del Área').fill('Barra')
  await page.getByLabel('PIN de Acceso').fill('1234')
  await page.getByRole('button', { name: 'Guardar', exact: true }).last().click()
  await expect(page.getByText('PIN: 1234')).toBeVisible()

  const deMesero = await comoPersona(mesero.correo)
  const avisos: object[] = []
  // The channel needs the waiter's token before it subscribes, since changes are delivered
  // according to what that person may read.
  await deMesero.realtime.setAuth()
  // Waits until the subscription stands; a change written earlier would not reach the channel, and
  // the check on the notices would wait in vain.
  await new Promise<void>((listo) =>
    deMesero
      .channel('areas')
      .on('postgres_changes', { event: '*', schema: 'public', table: 'work_areas' }, (aviso) =>
        avisos.push(aviso),
      )
      .subscribe((estado) => estado === 'SUBSCRIBED' && listo()),
  )
  // 42501 is the Postgres code for insufficient privilege, so the column itself is refused and not
  // merely returned empty.
  expect((await deMesero.from('work_areas').select('pin_code')).error).toMatchObject({ code: '42501' })
  expect((await deMesero.rpc('kds_pines_admin', { p_branch: sucursal })).error?.message).toContain('permiso')
  await backend
    .from('work_areas')
    .update({ pin_code: '4321', name: 'Cantina' })
    .eq('branch_id', sucursal)
    .throwOnError()
  // The new name has to arrive first. Without that, the next line would also pass when no notice
  // came at all.
  await expect.poll(() => JSON.stringify(avisos)).toContain('Cantina')
  expect(JSON.stringify(avisos)).not.toMatch(/pin_code|4321|1234/)
  await deMesero.removeAllChannels()

  // The administrator's page was not reloaded: it learns the new PIN by itself, although the
  // notices do not carry it.
  await expect(page.getByText('PIN: 4321')).toBeVisible()
  await page.getByRole('button', { name: 'Ver cocina' }).click()
  // The only area finishes dishes by itself until an expeditor has a PIN.
  await expect(page.getByRole('button', { name: 'Listo' })).toBeVisible()
  await expect(page.getByRole('heading', { name: 'Cantina' })).toBeVisible()
})
