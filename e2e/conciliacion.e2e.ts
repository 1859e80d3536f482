/*
 * Registers a fixed expense's payment and a card charge over a line that does the work but loses
 * the answer, then checks that neither counts twice. linea.poner chooses what gets lost and has to
 * be set back to 'pasa' before a step whose answer must arrive. The page shows what the user is
 * told, and the expenses table settles the charge at the end.
 */
import { expect, type Page, test } from '@playwright/test'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

/**
 * Exact, because Agregar would otherwise also match Agregar Gasto Fijo.
 */
const boton = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const aviso = (page: Page, texto: string) => page.getByRole('listitem').filter({ hasText: texto })

test('the month’s rent and a charge of the card count once, although their answers got lost', async ({
  page,
}) => {
  const { backend, sitio, empresa, sucursal, contratar, entrar } = await abrirRestaurante()
  await backend
    .from('mp_cargos')
    .insert({
      ...{ company_id: empresa, id: '1', estado: 'approved', comercio: 'GASOLINERA', monto: 850 },
      fecha: new Date().toISOString(),
    })
    .throwOnError()
  const linea = await abrirLinea()
  await entrar(page, (await contratar('admin', 'Mariana Ríos')).correo, linea.hacia(sitio))
  await page.goto(`${linea.hacia(sitio)}/pos/contabilidad?tab=fixed`)

  await boton(page, 'Agregar Gasto Fijo').click()
  await page.getByLabel('Nombre del Gasto').fill('Renta')
  await page.getByRole('dialog').getByLabel('Monto').fill('9000')
  await boton(page, 'Guardar').click()
  await expect(page.getByText('Total mensual estimado: $9,000.00')).toBeVisible()

  await page.getByRole('combobox', { name: 'Gasto fijo…' }).click()
  await page.getByRole('option', { name: 'Renta' }).click()
  await expect(page.getByLabel('Monto')).toHaveValue('9000')
  // The pattern limits the loss to payments, so the rest of the page keeps working. The payment is
  // stored although the user reads that there is no connection, and pressing Agregar again must
  // find it instead of adding another.
  linea.poner('pierdeRespuesta', /rest\/v1\/pagos_fijos/)
  await boton(page, 'Agregar').click()
  await expect(aviso(page, 'No hay conexión')).toBeVisible()
  linea.poner('pasa')
  await boton(page, 'Agregar').click()
  await expect(aviso(page, 'Pago registrado')).toBeVisible()
  await expect(boton(page, 'Borrar pago')).toHaveCount(1)
  // A line that was a mistake goes once its payments have gone, also those that the list does not begin with.
  const { data: renta } = await backend
    .from('fixed_expenses')
    .select('id')
    .eq('branch_id', sucursal)
    .single()
    .throwOnError()
  // An older payment, written past the page. It comes into view with the button for those of more
  // than three months ago, which makes two.
  await backend
    .from('pagos_fijos')
    .insert({
      ...{ company_id: empresa, branch_id: sucursal, fixed_expense_id: renta.id },
      ...{ concepto: 'Renta', fecha: '2026-01-05', monto: 9000 },
    })
    .throwOnError()
  await boton(page, 'Ver los de hace más de 3 meses').click()
  await expect(boton(page, 'Borrar pago')).toHaveCount(2)

  await page.getByRole('tab', { name: 'Gastos', exact: true }).click()
  await page.getByRole('tab', { name: 'Tarjeta Mercado Pago' }).click()
  linea.poner('pierdeRespuesta', /rest\/v1\/expenses/)
  await boton(page, 'Registrar gasto').click()
  // The charge has its expense, and the list finds out by itself.
  await expect(page.getByText('Todo aclarado en este periodo.')).toBeVisible()
  await page.getByRole('button', { name: /^Cuadran/ }).click()
  // Undoing puts the charge back among those to be explained, and this time its registration gets
  // an answer.
  linea.poner('pasa')
  await boton(page, 'Deshacer').click()
  await page.getByRole('button', { name: /^Por aclarar/ }).click()
  await boton(page, 'Registrar gasto').click()
  await expect(aviso(page, 'Gasto registrado: complétalo en la lista de gastos')).toBeVisible()
  const { data: gastos } = await backend.from('expenses').select('amount').eq('branch_id', sucursal)
  // One row of 850 is left after a lost answer, an undo and a second registration.
  expect(gastos).toEqual([{ amount: 850 }])
})
