/*
 * Follows expenses bought on credit from the form to the stock of the branch. Two debts to one
 * creditor are entered, one of them with its answer lost, then both are paid, one is edited
 * against a change made elsewhere, and its receipt line is booked as stock. The page does what a
 * user would do, while the backend client plays the colleague, files the breakdown and reads back
 * what was stored. The steps build on each other: the expense for ice serves from its first saving
 * to the last stock check.
 */
import { expect, type Page, test } from '@playwright/test'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

/**
 * The exact match matters because role names otherwise match on a part, so a short label could
 * find several buttons.
 */
const boton = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const aviso = (page: Page, texto: string) => page.getByRole('listitem').filter({ hasText: texto })

const RECIBO = {
  name: 'recibo.png',
  mimeType: 'image/png',
  buffer: Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==',
    'base64',
  ),
}

test('what is bought on credit is owed once, until it is paid, and what its receipt lists enters the stock', async ({
  page,
}) => {
  const { backend, sitio, empresa, sucursal, contratar, entrar } = await abrirRestaurante()
  // The stock unit is grams while the receipt counts kilos, so the last check also covers the
  // conversion.
  await backend.from('ingredients').insert({ company_id: empresa, name: 'Hielo', unit: 'g' }).throwOnError()
  const linea = await abrirLinea()
  await entrar(page, (await contratar('co_admin', 'Mariana Ríos')).correo, linea.hacia(sitio))
  await page.goto(`${linea.hacia(sitio)}/pos/contabilidad?tab=expenses`)

  async function escribir(nombre: string, monto: string, fecha: string, acreedor: string): Promise<void> {
    await boton(page, 'Nuevo Gasto').click()
    await page.getByLabel('Nombre del Gasto').fill(nombre)
    await page.getByLabel('Monto').fill(monto)
    await page.getByLabel('Fecha').fill(fecha)
    await page.getByText('Queda pendiente de pago').click()
    await page.getByPlaceholder('¿A quién se le debe?').fill(acreedor)
  }
  // Case and the trailing space differ from the second entry, and the two must still add up as one
  // creditor. The amounts are awkward too: 0.20 + 0.10 in floating point gives
  // 0.30000000000000004, and the page has to show $0.30.
  await escribir('Limones', '0.20', '2026-03-09', 'don luis ')
  await boton(page, 'Guardar').click()
  await expect(aviso(page, 'Gasto registrado')).toBeVisible()
  // The older one is stored, and nobody hears of it.
  await escribir('Hielo', '0.10', '2026-03-02', 'Don Luis')
  await page.getByLabel('Evidencia Fotográfica').setInputFiles(RECIBO)
  linea.poner('pierdeRespuesta', /rest\/v1\/expenses/)
  await boton(page, 'Guardar').click()
  await expect(aviso(page, 'Error al guardar')).toBeVisible()
  linea.poner('pasa')
  // The same form is sent a second time after its first sending was stored. A duplicate would show
  // as 3 gastos and $0.40 in the line checked next.
  await boton(page, 'Guardar').click()

  await expect(page.getByText('Por pagar: a Don Luis $0.30 (2 gastos)')).toBeVisible()
  await expect(page.getByRole('combobox', { name: 'Mes' })).toHaveText('Marzo 2026')
  await boton(page, 'Ver el comprobante de Hielo').click()
  await expect(page.getByRole('img', { name: 'Comprobante de Hielo' })).toBeVisible()
  await page.keyboard.press('Escape')

  await boton(page, 'Ver pendientes').click()
  // Waiting for the count before each press makes sure that the list has taken in the previous
  // payment, so that first() does not hit an entry that is already paid.
  for (const gastos of ['2 gastos', '1 gasto']) {
    await expect(page.getByText(`(${gastos})`)).toBeVisible()
    await boton(page, 'Marcar pagado').first().click()
    await page.getByRole('alertdialog').getByRole('button', { name: 'Marcar pagado' }).click()
  }
  await expect(page.getByText('Por pagar:', { exact: true })).toBeHidden()
  await expect(page.getByRole('combobox', { name: 'Mes' })).toHaveText('Marzo 2026')
  await expect(page.getByText('Pagado a Don Luis')).toHaveCount(2)

  // A colleague corrects the amount while the form is open.
  await boton(page, 'Editar Hielo').click()
  // The open form still holds 0.10. Saving a note from it must leave the 0.40 alone, so the form
  // may not send back an amount that the user did not touch.
  await backend
    .from('expenses')
    .update({ amount: 0.4 })
    .match({ branch_id: sucursal, name: 'Hielo' })
    .throwOnError()
  await page.getByLabel('Notas').fill('Para la barra')
  await boton(page, 'Guardar').click()
  await expect(aviso(page, 'Gasto actualizado')).toBeVisible()
  const { data: gasto } = await backend
    .from('expenses')
    .select('id, amount')
    .match({ branch_id: sucursal, name: 'Hielo' })
    .single()
    .throwOnError()
  expect(gasto.amount).toBe(0.4)
  await backend
    .rpc('desglosar_gasto', {
      p_expense: gasto.id,
      p_proveedor: 'Hielera del Sur',
      p_partidas: [{ descripcion: 'Bolsa de hielo', cantidad: 5, unidad: 'kg' }],
    })
    .throwOnError()
  // The breakdown was filed past the page, so it is loaded again, and the month of the expense is
  // then chosen by hand.
  await page.reload()
  await page.getByRole('combobox', { name: 'Mes' }).click()
  await page.getByRole('option', { name: 'Marzo 2026' }).click()
  await boton(page, 'Desglose (1) · 1 por resolver').click()
  await boton(page, 'Dar entrada').click()
  await expect(aviso(page, 'Hielo: +5 kg')).toBeVisible()
  await expect(page.getByText('Hielo +5 kg')).toBeVisible()
  const { data: existencias } = await backend
    .from('branch_stock')
    .select('current_stock')
    .eq('branch_id', sucursal)
  // 5 kg come to 5000 g. Comparing the whole list also proves that the branch has a single stock
  // row.
  expect(existencias).toEqual([{ current_stock: 5000 }])
})
