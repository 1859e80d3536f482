/*
 * Goes through the settings page as an owner and as a co-administrator, and compares what it shows
 * with what the backend holds. Where a bad line matters, the page runs through abrirLinea, which
 * can lose an answer or refuse a request while the test reads the database directly. The tests
 * cover the branch's own calendar day, the limits of a role, unsaved changes, and the life of an
 * API key. Each one opens its own restaurant, so none depends on another.
 */
import { expect, test } from '@playwright/test'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

const EN_EL_EQUIPO = 'Pacific/Kiritimati'
/** 25 hours behind the device: whenever this runs, it is another day there. */
const EN_LA_SUCURSAL = 'Pacific/Pago_Pago'
/**
 * The Swedish locale writes a date as year, month and day with hyphens, the form in which the date
 * column comes back, so the two compare as text.
 */
const fechaEn = (timeZone: string) => new Intl.DateTimeFormat('sv-SE', { timeZone }).format()

test.describe('a device whose day is not the branch’s', () => {
  // This moves the browser's clock zone and not that of the test process, which is why fechaEn is
  // told its zone.
  test.use({ timezoneId: EN_EL_EQUIPO })

  test('closes the day that it is in the branch, and reopens it', async ({ page }) => {
    const { backend, sitio, sucursal, contratar, entrar } = await abrirRestaurante()
    // Set before the page opens, so that it reads the branch's zone from the start.
    await backend.from('branches').update({ timezone: EN_LA_SUCURSAL }).eq('id', sucursal).throwOnError()
    const ana = await contratar('admin', 'Ana')
    const linea = await abrirLinea()
    await entrar(page, ana.correo, linea.hacia(sitio))
    await page.goto(`${linea.hacia(sitio)}/pos/configuracion`)
    const tira = page.locator('dl')
    await expect(tira).toContainText('00:00–23:59')

    // What the browser sends again by itself was done, and reads so.
    linea.poner('pierdeUna', /closure_days/)
    await page.getByRole('button', { name: 'Cerrar hoy' }).click()
    await expect(page.getByText('Hoy quedó cerrado')).toBeVisible()
    await expect(page.getByText('Hoy está cerrado')).toBeVisible()
    const cierres = () =>
      backend.from('closure_days').select('date, reason').eq('branch_id', sucursal).throwOnError()
    // One row, although the request went out more than once, and dated by the branch. When it is
    // 00:30 on the 10th on the device, the branch has 23:30 on the 8th.
    expect((await cierres()).data).toEqual([{ date: fechaEn(EN_LA_SUCURSAL), reason: 'Cierre del día' }])
    // If both dates were equal, the check above could not tell which of the two clocks was used.
    expect(fechaEn(EN_LA_SUCURSAL)).not.toBe(fechaEn(EN_EL_EQUIPO))
    await page.reload()
    await expect(tira).toContainText('Cerrado hoy')

    // The day is already gone when the request is repeated, and finding nothing left to delete
    // must count as done.
    linea.poner('pierdeUna', /closure_days/)
    await page.getByRole('button', { name: 'Reabrir hoy' }).click()
    await expect(page.getByRole('button', { name: 'Cerrar hoy' })).toBeVisible()
    expect((await cierres()).data).toEqual([])
    await linea.cerrar()
  })
})

test('a co-administrator finds only what is theirs, and the backend holds to it', async ({ page }) => {
  const { backend, sitio, empresa, sucursal, contratar, comoPersona, entrar } = await abrirRestaurante()
  const eva = await contratar('co_admin', 'Eva')
  await entrar(page, eva.correo)
  // Asks for a tab that is not among this role's own; the page has to open on the first one that
  // is.
  await page.goto(`${sitio}/pos/configuracion?tab=caja`)
  const pestanas = page.getByRole('navigation', { name: 'Configuración' }).getByRole('button')
  // A list of patterns checks number and order too, so a fourth tab would fail.
  await expect(pestanas).toHaveText([/^Horario y cierres/, /^Marca/, /^Integraciones/])
  await expect(page.getByRole('heading', { name: 'Cierres por día' })).toBeVisible()
  await expect(page.getByText('Horario de pedidos')).toHaveCount(0)
  await expect(page.getByText('También')).toHaveCount(0)

  // The same person without the page: hiding a tab protects nothing if the backend would take the
  // call.
  const suyo = await comoPersona(eva.correo)
  const pin = await suyo.rpc('set_pin_cancelacion', { p_branch: sucursal, p_pin: '802914' })
  expect(pin.error?.message).toContain('permiso')
  // The category is real, so the article below is refused by the row policy and not for pointing
  // at nothing.
  const { data: recetas } = await backend
    .from('kb_categories')
    .insert({ company_id: empresa, name: 'Recetas' })
    .select('id')
    .single()
    .throwOnError()
  const articulo = { category_id: recetas.id, title: 'Salsas', content: 'Verde' }
  expect((await suyo.from('kb_articles').insert(articulo)).error?.message).toContain('row-level security')
})

test('an owner with a bad line sees what holds, and loses nothing that was typed', async ({ page }) => {
  const linea = await abrirLinea()
  const { backend, sitio, sucursal, contratar, entrar } = await abrirRestaurante()
  const ana = await contratar('admin', 'Ana')
  await entrar(page, ana.correo, linea.hacia(sitio))
  await page.goto(`${linea.hacia(sitio)}/pos/configuracion?tab=pedidos`)
  const enLinea = page.getByRole('switch', { name: 'Pedidos en línea' })
  await expect(enLinea).toBeChecked()

  // Switched off, but nobody hears of it: a switch that stayed on would tell the owner that orders go on coming in.
  linea.poner('pierdeRespuesta', /business_settings\?id=/)
  await enLinea.click()
  await page.getByRole('button', { name: 'Apagar' }).click()
  await expect(page.getByText('No se pudo guardar')).toBeVisible()
  await expect(enLinea).not.toBeChecked()

  // Now the request is refused before anything is stored, and what was typed lives in the page
  // alone.
  linea.poner('rechaza', /business_settings/)
  await page.getByLabel('Costo de envío').fill('35')
  await page.getByRole('button', { name: 'Guardar' }).click()
  const barra = page.getByRole('region', { name: 'Cambios sin guardar' })
  await expect(barra).toContainText('No hay conexión con el servidor.')
  // Three ways out are tried, another tab, a link and the command palette, and each has to ask
  // first.
  const quedarse = page.getByRole('button', { name: 'Seguir aquí' })
  await page.getByRole('button', { name: /^Caja/ }).click()
  await quedarse.click()
  await page.getByRole('link', { name: 'Clientes' }).click()
  await quedarse.click()
  await page.keyboard.press('Control+k')
  await page.getByPlaceholder('¿Qué necesitas?').fill('reportes')
  await page.keyboard.press('Enter')
  await quedarse.click()
  await expect(page.getByLabel('Costo de envío')).toHaveValue('35')

  linea.poner('pasa')
  await page.getByRole('button', { name: 'Guardar' }).click()
  await expect(page.getByText('Costos de domicilio guardados')).toBeVisible()
  await expect(barra).toHaveCount(0)
  const { data } = await backend
    .from('business_settings')
    .select('web_enabled, delivery_fee, envio_gratis')
    .eq('branch_id', sucursal)
    .single()
  // web_enabled is false from the switch whose answer was lost, and the later save of the fee must
  // not turn it on again.
  expect(data).toEqual({ web_enabled: false, delivery_fee: 35, envio_gratis: false })
  await linea.cerrar()
})

test('an owner makes a key for another system, sees it once, and revokes it', async ({ page }) => {
  const { backend, sitio, contratar, entrar } = await abrirRestaurante()
  const ana = await contratar('admin', 'Ana')
  await entrar(page, ana.correo)
  await page.goto(`${sitio}/pos/configuracion?tab=integraciones`)
  await page.getByText('Consultas (solo lectura)').click()
  await page.getByRole('button', { name: 'Generar llave' }).click()
  // Read now, because the page shows the whole key this one time.
  const llave = await page.getByRole('textbox', { name: 'Llave de API' }).inputValue()
  // The restaurant's subdomain is the name by which the external API knows the company.
  const [company] = new URL(sitio).hostname.split('.')
  const consultar = async () => {
    const { error } = await backend.functions.invoke(`external-api?company=${company}&action=query`, {
      headers: { 'x-api-key': llave },
      body: {},
    })
    // On a refusal the client puts the response into the error's context; with no error, the call
    // counts as a 200.
    return error?.context.status ?? 200
  }
  expect(await consultar()).toBe(200)

  await page.getByRole('button', { name: 'Ya la guardé' }).click()
  await page.reload()
  await expect(page.getByText(`termina en ${llave.slice(-4)}`)).toBeVisible()
  await expect(page.getByRole('checkbox', { name: 'Consultas (solo lectura)' })).toBeChecked()
  // After the reload the last four characters are all that may be left of the key, anywhere in the
  // markup.
  expect(await page.content()).not.toContain(llave)

  await page.getByRole('button', { name: 'Revocar' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Revocar' }).click()
  await expect(page.getByText('Sin llave activa')).toBeVisible()
  // The same key that gave 200 before is refused as soon as the page says that none is active.
  expect(await consultar()).toBe(401)
})
