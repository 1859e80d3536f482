/*
 * Follows deliveries from the till to the door, on a driver's phone that loses its signal and on a
 * till that changes the driver. The first test lets a cashier's client assign, cancel and charge,
 * while the driver's page is tapped and the backend shows what has really arrived. What is pressed
 * offline has to wait on the device, outlive the closed page and be sent later, or be reported if
 * it no longer counts. The steps build on one another, and the rows are compared in the order in
 * which they were assigned.
 */
import { expect, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'
import { esperarCopia } from './apoyo/esperarCopia.ts'
import { tocarAlAparecer } from './apoyo/tocarAlAparecer.ts'

// A phone on the handlebar.
test.use({
  serviceWorkers: 'allow',
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  permissions: ['geolocation'],
  geolocation: { latitude: 19.41, longitude: -99.16 },
})

test('a driver without signal delivers, closes the page, and everything arrives when the signal is back', async ({
  page,
  context,
}) => {
  const { backend, sucursal, sitio, contratar, comoPersona, entrar } = await abrirConMenu({ Torta: 180 })
  const kevin = await contratar('repartidor', 'Kevin Salgado')
  const caro = await contratar('cajero', 'Caro Ruiz')
  // Orders and assignments are made with this cashier's client, beside the browser; it keeps
  // working when the phone is offline.
  const caja = await comoPersona(caro.correo)
  const { data: menu } = await caja.from('products').select('id').throwOnError()
  // Orders one Torta to be delivered, gives it to Kevin and returns the order's id. The name goes
  // into the key of the order and is what the driver's list is searched by, so each call needs a
  // new one.
  async function asignar(nombre: string): Promise<string> {
    const { data: pedido } = await caja
      .rpc('crear_pedido_local', {
        p_branch_id: sucursal,
        p_tipo: 'domicilio',
        p_clave: `pedido-${nombre}`,
        p_items: [{ product_id: menu[0]?.id ?? '', quantity: 1 }],
        p_cliente: { nombre, telefono: '5512345678', direccion: `Calle de ${nombre} 5` },
      })
      .throwOnError()
    const { order_id } = pedido as { order_id: string }
    await caja
      .from('delivery_assignments')
      .insert({ order_id, driver_id: kevin.id, status: 'assigned', branch_id: sucursal })
      .throwOnError()
    return order_id
  }
  // Sorted by time of assignment, so the first place is Ana's, the second Beto's, and later ones
  // follow the calls.
  const leer = async () => {
    const { data } = await backend
      .from('delivery_assignments')
      .select('status, started_at, delivered_at, current_lat')
      .eq('driver_id', kevin.id)
      .order('assigned_at')
      .throwOnError()
    return data
  }
  const entrega = (nombre: string) => page.getByRole('button', { name: new RegExp(nombre) })
  const paso = (nombre: string) => page.getByRole('button', { name: nombre })

  await asignar('Ana')
  await entrar(page, kevin.correo)
  await expect(page.getByText('1 entrega pendiente')).toBeVisible()
  // Has to come before the signal goes: further down the page is opened anew offline and must live
  // on what the device holds.
  await esperarCopia(page)
  await asignar('Beto')
  await expect(page.getByText('2 entregas pendientes')).toBeVisible()
  await entrega('Ana').tap()
  // Two taps of a hurried thumb start the delivery and do not end it.
  const otraVez = await tocarAlAparecer(page, /^Completar Entrega$/)
  await paso('Iniciar Entrega').tap()
  await otraVez()
  // Ana's delivery is on its way and not finished, though both taps fell. The latitude is the one
  // the browser was given at the top.
  await expect.poll(leer).toMatchObject([{ status: 'en_route', current_lat: 19.41 }, { status: 'assigned' }])

  // A notice that comes above lets what it moves rest. The button stays, or a press would go through it to the phone number.
  const alLlegarUnAviso = page.evaluate(`(async () => {
    const aviso = document.createElement('p')
    document.querySelector('main').prepend(aviso)
    await null
    aviso.remove()
    return getComputedStyle(document.querySelector('main > .sticky')).pointerEvents
  })()`)
  // The notice is put in and taken out again within the page, with just a pause for microtasks, in
  // which mutation observers run. The bar must take presses even right after that.
  expect(await alLlegarUnAviso).toBe('auto')
  await context.setOffline(true)
  await expect(page.getByText('Sin señal: tus entregas se actualizarán al reconectar.')).toBeVisible()
  await paso('Completar Entrega').tap()
  await expect(page.getByText(/^1 entrega pendiente de enviar/)).toBeVisible()
  await entrega('Beto').tap()
  await paso('Iniciar Entrega').tap()
  // Asked for exactly, since the line above the list, "1 entrega pendiente de enviar", contains
  // the same words.
  await expect(page.getByText('Pendiente de enviar', { exact: true })).toBeVisible()

  // The phone is put away, and the page opened anew on the road.
  await page.close()
  // Being offline belongs to the context, so the new page has no signal either.
  const otra = await context.newPage()
  await otra.goto(`${sitio}/pos/repartidor`)
  await expect(otra.getByRole('heading', { name: 'Beto' })).toBeVisible()
  await expect(otra.getByText('Calle de Beto 5')).toBeVisible()
  await otra.getByRole('button', { name: 'Completar Entrega' }).tap()
  // Three presses are waiting, Ana's end and Beto's start and end, but they are counted by
  // delivery, which makes two.
  await expect(otra.getByText(/^2 entregas pendientes de enviar/)).toBeVisible()
  // The database still shows the state from before the signal was lost.
  expect(await leer()).toMatchObject([{ status: 'en_route' }, { status: 'assigned' }])
  // Signing out now would put the waiting presses at risk, so he has to be warned and able to
  // stay.
  await otra.getByRole('button', { name: 'Salir' }).tap()
  await expect(otra.getByText('Quedan 2 operaciones guardadas solo en este equipo.')).toBeVisible()
  await otra.getByRole('button', { name: 'Quedarme' }).tap()

  await context.setOffline(false)
  const cuando = expect.any(String)
  // Any string will do for the times, but null will not: Beto's start has to arrive as well as his
  // end.
  const entregada = { status: 'delivered', started_at: cuando, delivered_at: cuando }
  // Beto's way began and ended without signal: nobody saw it, and nobody sees where the driver is now.
  await expect.poll(leer).toEqual([
    { ...entregada, current_lat: 19.41 },
    { ...entregada, current_lat: null },
  ])
  await expect(otra.getByText('Sin entregas asignadas')).toBeVisible()

  const pedido = await asignar('Carla')
  await asignar('Dora')
  for (const nombre of [/Carla/, /Dora/]) {
    await otra.getByRole('button', { name: nombre }).tap()
    await otra.getByRole('button', { name: 'Iniciar Entrega' }).tap()
    // Back to the list after Carla, to reach Dora; after Dora he stays on her delivery.
    if (nombre.test('Carla')) await otra.getByRole('button', { name: 'Volver' }).tap()
  }
  // Carla's dinner is still in his bag: her button must not come up where his thumb has just pressed Dora's.
  await otra.getByRole('button', { name: 'Completar Entrega' }).tap()
  // The empty objects accept whatever Ana's and Beto's rows hold, and keep the places of the two
  // that matter.
  await expect.poll(leer).toMatchObject([{}, {}, { status: 'en_route' }, { status: 'delivered' }])
  // A jump to Carla's delivery could come late, so the list has to be still there after a moment.
  await otra.waitForTimeout(1_000)
  await expect(otra.getByText('Entregas Asignadas')).toBeVisible()
  // Nor where he stands at a door whose order is cancelled.
  const cancelado = await asignar('Elsa')
  await otra.getByRole('button', { name: /Elsa/ }).tap()
  await otra.getByRole('button', { name: 'Iniciar Entrega' }).tap()
  await expect(otra.getByText('En Camino')).toBeVisible()
  await caja
    .from('delivery_assignments')
    .update({ status: 'cancelled' })
    .eq('order_id', cancelado)
    .throwOnError()
  await expect(otra.getByText('La entrega de Elsa fue cancelada')).toBeVisible()
  await expect(otra.getByText('Entregas Asignadas')).toBeVisible()
  await otra.getByRole('button', { name: /Carla/ }).tap()
  await expect(otra.getByText('Total a cobrar:')).toBeVisible()
  // She pays at the till while he rides: at her door he would ask for it again.
  const { data: cajon } = await caja
    .from('cash_register_sessions')
    .insert({ user_id: caro.id, branch_id: sucursal, status: 'open', opening_balance: 0 })
    .select('id')
    .single()
    .throwOnError()
  // Pays the full price of the one Torta, 180, for the order whose id was kept when Carla's was
  // assigned.
  await caja
    .rpc('cobrar_cuenta', {
      p_order_ids: [pedido],
      p_pagos: [{ metodo: 'transferencia', monto: 180 }],
      p_session_id: cajon.id,
      p_clave: 'cobro-de-carla',
    })
    .throwOnError()
  await expect(otra.getByText('Ya pagado')).toBeVisible()

  // Cancelled at the till while he was at the door: he must not ride off believing that it counts.
  await context.setOffline(true)
  // Carla's is the one delivery still on its way, the others being delivered or cancelled, so this
  // filter hits hers alone.
  await caja
    .from('delivery_assignments')
    .update({ status: 'cancelled' })
    .eq('driver_id', kevin.id)
    .eq('status', 'en_route')
    .throwOnError()
  // The phone cannot know of the cancelling yet, so it takes the press and learns of the refusal
  // when it sends it.
  await otra.getByRole('button', { name: 'Completar Entrega' }).tap()
  await context.setOffline(false)
  const sinGuardar = otra.getByText('No se guardó (Carla): la entrega fue cancelada.')
  await expect(sinGuardar).toBeVisible()
  await expect(otra.getByText('Sin entregas asignadas')).toBeVisible()
  // The notice must not vanish by itself or when the list is refreshed: he may not be looking just
  // then.
  await otra.waitForTimeout(1_000)
  await expect(sinGuardar).toBeVisible()
})

test('a delivery that is paid is given to another driver when the first one breaks down', async ({
  page,
}) => {
  const { backend, sucursal: branch_id, contratar, atender } = await abrirConMenu({ Torta: 180 })
  const kevin = await contratar('repartidor', 'Kevin Salgado')
  const luis = await contratar('repartidor', 'Luis Peña')
  // Written directly as paid and not charged at the till, since just the change of driver is being
  // tried.
  const { data: pedido } = await backend
    .from('orders')
    .insert({
      branch_id,
      order_type: 'delivery',
      is_takeaway: true,
      order_number: '7',
      status: 'pagado',
      paid_at: new Date().toISOString(),
      total: 180,
      customer_name: 'Ana Paz',
      customer_phone: '5512345678',
      customer_address: 'Pino 3, Roma Norte',
    })
    .select('id, company_id')
    .single()
    .throwOnError()
  await backend
    .from('delivery_assignments')
    .insert({
      order_id: pedido.id,
      company_id: pedido.company_id,
      branch_id,
      driver_id: kevin.id,
      status: 'en_route',
    })
    .throwOnError()
  const caja = await atender(page, 'cajero')
  await caja.abrir(0)
  await page.getByRole('button', { name: /^Todas/ }).tap()
  // The button bears the name of the present driver, and pressing it offers the others.
  await page.getByRole('button', { name: 'Kevin Salgado' }).tap()
  await page.getByRole('button', { name: /^Luis Peña/ }).tap()
  await expect(page.getByRole('button', { name: 'Repartidor: Luis Peña' })).toBeVisible()
  const { data: entrega } = await backend
    .from('delivery_assignments')
    .select('driver_id, status, order:orders (driver_id)')
    .eq('order_id', pedido.id)
    .single()
    .throwOnError()
  // The new driver has not set out, so "en_route" falls back to "assigned", and the order has to
  // name him as well.
  expect(entrega).toEqual({ driver_id: luis.id, status: 'assigned', order: { driver_id: luis.id } })

  // He completes it at another one's door: for a while it can be handed out once more.
  const suya = () => backend.from('delivery_assignments')
  const delivered_at = new Date().toISOString()
  await suya().update({ status: 'delivered', delivered_at }).eq('order_id', pedido.id).throwOnError()
  // More than one button may bear this name; the last one in the page is meant.
  await page.getByRole('button', { name: 'Cerrar' }).last().tap()
  await page.getByRole('button', { name: /^Todas/ }).tap()
  await expect(page.getByText('Entregado', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: 'Repartidor: Luis Peña' }).tap()
  await page.getByRole('button', { name: /^Luis Peña/ }).tap()
  // A reading that fails gives undefined and is simply repeated until the time is up.
  await expect
    .poll(async () => (await suya().select('status').eq('order_id', pedido.id).single()).data?.status)
    .toBe('assigned')
  // Leaves a picture of the final state when the environment names a path for it.
  if (process.env.FOTO) await page.screenshot({ path: process.env.FOTO })
})
