/*
 * Two browser tests hold the sales report against sales whose amounts are known beforehand. The
 * first charges one account through the till's own calls, then an admin reads, opens and deletes
 * it on the screen. The second writes orders straight into the table to check large counts and
 * answers that come late. Both read the totals through cifra.
 */
import { randomUUID } from 'node:crypto'
import { expect, type Page, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

/**
 * The label may be any part of a term's text, and the value is the first dd after it. A second
 * term with the same words would make the locator ambiguous and fail the check.
 */
const cifra = (page: Page, nombre: string) =>
  page.getByRole('term').filter({ hasText: nombre }).locator('xpath=following-sibling::dd[1]')

test('a split payment is told apart from its tip, opened line by line, and deleted with a reason', async ({
  page,
}) => {
  const { contratar, comoPersona, entrar, sitio, sucursal, backend } = await abrirConMenu({ Banquete: 450 })
  const caja = await comoPersona((await contratar('cajero', 'Caro Ruiz')).correo)
  const p_session_id = randomUUID()
  await caja
    .rpc('abrir_caja', {
      p_session_id,
      p_branch: sucursal,
      p_fondo: 500,
      p_opened_at: new Date().toISOString(),
    })
    .throwOnError()
  // single() fails unless exactly one product comes back, which holds because the menu was opened
  // with one dish.
  const { data: platillo } = await caja.from('products').select('id').single().throwOnError()
  const { data: pedido } = await caja
    .rpc('crear_pedido_local', {
      p_branch_id: sucursal,
      p_tipo: 'para_llevar',
      p_items: [{ product_id: platillo.id, quantity: 1 }],
      p_clave: randomUUID(),
    })
    .throwOnError()
  // The payments make 500: 450 for the dish and 50 of tip. The tip is split in proportion, 50 ×
  // 300 / 500 = 30 in cash and 20 by card, which leaves 270 and 180 as sales.
  await caja
    .rpc('cobrar_cuenta', {
      p_order_ids: [(pedido as { order_id: string }).order_id],
      p_pagos: [
        { metodo: 'efectivo', monto: 300 },
        { metodo: 'tarjeta', monto: 200 },
      ],
      p_session_id,
      p_clave: randomUUID(),
      p_propina: 50,
    })
    .throwOnError()

  await entrar(page, (await contratar('admin', 'Ana López')).correo)
  await page.goto(`${sitio}/pos/reportes`)
  await expect(cifra(page, 'Total ventas')).toHaveText('$450')
  await expect(page.getByRole('listitem').filter({ hasText: /^Efectivo\$270/ })).toBeVisible()
  await expect(page.getByRole('listitem').filter({ hasText: /^Tarjeta local\$180/ })).toBeVisible()
  await expect(
    page.getByText('Propinas cobradas aparte (no son venta): $50 · efectivo $30 · tarjeta local $20'),
  ).toBeVisible()

  await page.getByRole('row').filter({ hasText: 'Efectivo $300.00 + Tarjeta Local $200.00' }).click()
  await expect(page.getByText('1x Banquete')).toBeVisible()
  await page.getByRole('button', { name: 'Eliminar la cuenta' }).click()
  await expect(page.getByRole('dialog', { name: '¿Eliminar esta cuenta?' })).toContainText(
    /Para Llevar #1 · \d/,
  )
  const eliminar = page.getByRole('dialog').getByRole('button', { name: 'Eliminar' })
  // Six characters, three of them blanks: padding must not turn a short reason into a valid one.
  await page.getByLabel('Motivo').fill('ups   ')
  await expect(eliminar).toBeDisabled()
  await page.getByLabel('Motivo').fill('Cuenta de prueba')
  await eliminar.click()
  await expect(page.getByText('No hay ventas en el período seleccionado')).toBeVisible()
  await expect(cifra(page, 'Total ventas')).toHaveText('$0')
  const { data: quedo } = await backend
    .from('deleted_sales_audit')
    .select('justification')
    .eq('branch_id', sucursal)
  expect(quedo).toEqual([{ justification: 'Eliminada desde Reportes: Cuenta de prueba' }])
})

test('thousands of accounts are all counted, and a late answer leaves the figures of today alone', async ({
  page,
}) => {
  const { backend, contratar, entrar, sitio, empresa, sucursal } = await abrirRestaurante()
  const vender = (cuantas: number, hace: number) => {
    const cuando = new Date(Date.now() - hace * 24 * 60 * 60_000).toISOString()
    const venta = {
      company_id: empresa,
      branch_id: sucursal,
      created_at: cuando,
      paid_at: cuando,
      status: 'pagado' as const,
      order_type: 'pickup' as const,
      is_takeaway: true,
      payment_method: 'efectivo',
      total: 100,
    }
    return backend
      .from('orders')
      .insert(Array.from({ length: cuantas }, () => venta))
      .throwOnError()
  }
  // 2,299 + 1 accounts of 100 give 230,000 for the week. Two days back lies outside yesterday,
  // which therefore shows $0.
  await Promise.all([vender(2299, 2), vender(1, 0)])
  const linea = await abrirLinea()
  const casa = linea.hacia(sitio)
  await entrar(page, (await contratar('admin', 'Ana López')).correo, casa)
  await page.goto(`${casa}/pos/reportes`)
  const boton = (name: string) => page.getByRole('button', { name, exact: true })
  await boton('Últimos 7 días').click()
  await expect(cifra(page, 'Total ventas')).toHaveText('$230,000')
  await expect(cifra(page, 'Cuentas')).toHaveText('2,300')

  await boton('Ayer').click()
  await expect(cifra(page, 'Total ventas')).toHaveText('$0')
  linea.poner({ tardaMs: 2_000 }, /ventas_periodo|rest\/v1\/orders/)
  // The wait starts before the click, or the request could leave unseen.
  const [pregunta] = await Promise.all([
    page.waitForRequest(/ventas_periodo/),
    boton('Últimos 7 días').click(),
  ])
  // The answer is kept as a promise and not awaited here, so that Hoy is pressed while it is still
  // on its way.
  const tarde = pregunta.response()
  // By now the line has taken the question.
  await page.waitForTimeout(300)
  linea.poner('pasa')
  await boton('Hoy').click()
  await expect(cifra(page, 'Total ventas')).toHaveText('$100')
  // Without waiting for the late answer, and a moment for the page to draw it, the last check
  // would pass before that answer could overwrite anything.
  await tarde
  await page.waitForTimeout(300)
  await expect(cifra(page, 'Total ventas')).toHaveText('$100')

  // Pressing the period that is already chosen has to ask again: two sales of 100 today.
  await vender(1, 0)
  await boton('Hoy').click()
  await expect(cifra(page, 'Total ventas')).toHaveText('$200')
})
