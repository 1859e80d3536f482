import { expect, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'
import { abrirLinea } from './apoyo/linea.ts'

test('an order by phone to an address that is on no map arrives once, though its answer was lost', async ({
  page,
}) => {
  const { backend, empresa, sitio, sucursal, contratar, entrar } = await abrirConMenu({
    Torta: 180,
    Agua: 40,
  })
  const { data: ana } = await backend
    .from('customers')
    .insert({ company_id: empresa, name: 'Ana Ruiz', phone: '5512345678' })
    .select('id')
    .single()
    .throwOnError()
  await backend
    .from('customer_addresses')
    .insert({ company_id: empresa, customer_id: ana.id, address: 'Camino sin nombre 5', is_default: true })
    .throwOnError()
  const boton = (nombre: string | RegExp) => page.getByRole('button', { name: nombre })
  const elegir = async (lista: string | RegExp, opcion: string) => {
    await page.getByRole('combobox', { name: lista }).click()
    await page.getByRole('option', { name: opcion }).click()
  }
  const linea = await abrirLinea()
  await entrar(page, (await contratar('call_center', 'Paola Ibarra')).correo, linea.hacia(sitio))

  // Who calls, and where to.
  await page.getByLabel('Teléfono del cliente').fill('52 1 55 1234 5678')
  await page.keyboard.press('Enter')
  await expect(page.getByText('1 dirección(es) guardada(s)')).toBeVisible()
  await page.keyboard.press('Enter')
  await elegir('Dirección guardada', 'Camino sin nombre 5 (predeterminada)')
  await boton('Continuar').click()
  await expect(page.getByText(/No se encontró la dirección en el mapa/)).toBeVisible()
  await boton('Continuar').click()
  await expect(page.getByText(/valídala o elige a mano la sucursal/)).toBeVisible()
  await elegir(/Sucursal que entrega/, 'Centro')
  await boton('Continuar').click()

  // What: two of them by the keyboard alone.
  await expect(page.getByRole('region', { name: 'Menú' })).toContainText('Torta')
  await page.getByLabel('Buscar platillo').fill('tor')
  await page.keyboard.press('Enter')
  await page.getByRole('dialog', { name: 'Torta' }).getByLabel('Nota para la cocina').fill('sin chile')
  await boton(/^Agregar · /).click()
  await page.keyboard.type('agua')
  await page.keyboard.press('Enter')
  await expect(page.getByRole('dialog', { name: 'Agua' })).toBeVisible()
  await page.keyboard.press('Enter')
  // The dialog that has just closed is still taking its entry out of the history, and a step back would be lost in that.
  // Two more belong to the question whether the call may be left.
  await page.waitForFunction('history.state.capa === 3')
  // The browser's own way back is a step of the call, too.
  await page.goBack()
  await expect(page.getByText('¿Cómo lo quiere?')).toBeVisible()
  await boton('Continuar').click()
  await boton('Continuar').click()

  const numeros: string[] = []
  await page.route('**/create-external-order', async (ruta) => {
    if (ruta.request().method() !== 'POST') return ruta.continue()
    numeros.push(ruta.request().postDataJSON().order_number)
    // The browser knows the restaurant's own host, this process does not.
    const url = ruta
      .request()
      .url()
      .replace(/\/\/[^:]+/, '//127.0.0.1')
    const respuesta = await ruta.fetch({ url })
    return numeros.length === 1
      ? ruta.fulfill({ status: 500, body: '' })
      : ruta.fulfill({ response: respuesta })
  })
  await boton('Levantar pedido · $220.00').click()
  await expect(page.getByText('No se pudo levantar el pedido')).toBeVisible()
  // The order may have arrived. Whoever reloads the page now is asked first, or would take it down once more.
  page.once('dialog', (pregunta) => pregunta.dismiss())
  const pregunta = page.waitForEvent('dialog')
  await page.evaluate('location.reload()')
  expect((await pregunta).type()).toBe('beforeunload')
  await boton('Levantar pedido · $220.00').click()
  await expect(page.getByText(`Pedido #${numeros[0]}.`)).toBeVisible()
  await expect(page.getByText('No se pudo levantar el pedido')).toBeHidden({ timeout: 2_000 })
  expect(numeros).toEqual([expect.stringMatching(/^CC-/), numeros[0]])

  const { data: pedidos } = await backend
    .from('orders')
    .select('order_number, notes, total, customer_id, order_items (product_name, notes)')
    .eq('branch_id', sucursal)
    .order('orden', { referencedTable: 'order_items' })
    .throwOnError()
  expect(pedidos).toEqual([
    {
      order_number: numeros[0],
      notes: 'dirección sin ubicar en mapa',
      total: 220,
      customer_id: ana.id,
      order_items: [
        { product_name: 'Torta', notes: 'sin chile' },
        { product_name: 'Agua', notes: null },
      ],
    },
  ])

  // The next caller is new, and nothing of Ana's is left.
  await boton('Levantar otro pedido').click()
  await page.getByLabel('Teléfono del cliente').fill('5598765432')
  await page.keyboard.press('Enter')
  await page.getByLabel('Nombre del cliente').fill('Beto Lara')
  // A browser that gets no answer sends the same once more by itself.
  linea.poner('pierdeRespuesta', /customers\?on_conflict/)
  await page.keyboard.press('Enter')
  await expect(page.getByText('No se pudo registrar: No hay conexión con el servidor.')).toBeVisible()
  linea.poner('pierdeRespuesta', /customer_addresses\?on_conflict/)
  await page.keyboard.press('Enter')
  await boton('Continuar').click()
  const direccion = page.getByLabel(/^Escribe la dirección completa/)
  await expect(direccion).toHaveValue('')
  await direccion.fill('Otra calle 7')
  await elegir(/Sucursal que entrega/, 'Centro')
  await boton('Continuar').click()
  await boton('Atrás').click()
  await boton('Continuar').click()
  await expect(page.getByLabel('Buscar platillo')).toBeVisible()
  const { data: clientes } = await backend
    .from('customers')
    .select('name, customer_addresses (address, is_default)')
    .eq('company_id', empresa)
    .eq('phone', '5598765432')
    .throwOnError()
  expect(clientes).toEqual([
    { name: 'Beto Lara', customer_addresses: [{ address: 'Otra calle 7', is_default: true }] },
  ])
  await linea.cerrar()
})

test('an agent hears that the branch is closed before the customer has said it all', async ({ page }) => {
  const { backend, empresa, sitio, contratar, entrar } = await abrirConMenu({ Torta: 180 })
  const hoy = new Date().toLocaleDateString('sv-SE', { timeZone: 'America/Mexico_City' })
  await backend.from('closure_days').insert({ company_id: empresa, date: hoy, reason: 'luto' }).throwOnError()
  await backend
    .from('customers')
    .insert({ company_id: empresa, name: 'Ana Ruiz', phone: '5512345678' })
    .throwOnError()
  await entrar(page, (await contratar('call_center', 'Paola Ibarra')).correo, sitio)
  await page.getByLabel('Teléfono del cliente').fill('5512345678')
  await page.keyboard.press('Enter')
  await expect(page.getByText('Ana Ruiz')).toBeVisible()
  await page.keyboard.press('Enter')
  await page.getByText('Recoger en sucursal').click()
  await page.getByText('Centro', { exact: true }).last().click()
  await page.getByRole('button', { name: 'Continuar' }).click()
  await expect(page.getByText('Centro no toma pedidos ahora. Hoy estamos cerrados por luto')).toBeVisible()
  await expect(page.getByText('¿Cómo lo quiere?')).toBeVisible()
})
