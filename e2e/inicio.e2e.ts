/*
 * Checks that the owner's panel keeps up with a sale made elsewhere and lists what needs
 * attention. The admin's page stays open while a cashier's own client creates an order, charges it
 * and records a sync conflict, so the figures have to change without a reload. Afterwards the
 * conflict is reviewed through its link, and the panel must drop that notice but keep the one
 * about the old open till.
 */
import { randomUUID } from 'node:crypto'
import { expect, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'

test('the owner’s panel follows the till, without its tips, and tells what needs a hand', async ({
  page,
}) => {
  const { backend, empresa, sucursal, contratar, comoPersona, entrar } = await abrirConMenu({ Charola: 450 })
  await backend.from('branches').insert({ company_id: empresa, name: 'Norte', slug: 'norte' }).throwOnError()
  const cajera = await contratar('cajero', 'Caro Ruiz')
  // Thirty hours back falls on an earlier calendar day whatever the time of the run, which the
  // notice about a till from another day depends on.
  const ayer = new Date(Date.now() - 30 * 60 * 60 * 1000).toISOString()
  const { data: caja } = await backend
    .from('cash_register_sessions')
    .insert({ user_id: cajera.id, branch_id: sucursal, opening_balance: 500, opened_at: ayer })
    .select('id')
    .single()
    .throwOnError()

  await entrar(page, (await contratar('admin', 'Ana López')).correo)
  // Sections may be nested, and an outer one contains the same text. Of such a nest, last() takes
  // the innermost, since it comes latest in document order.
  const ventas = page.locator('section').filter({ hasText: 'Ventas de hoy' }).last()
  await expect(ventas).toContainText('$0')
  const pendientes = page.getByRole('region', { name: 'Requiere tu atención' })
  await expect(pendientes).toContainText('Haz tu primer pedido de prueba y cóbralo')
  await expect(pendientes).toContainText('Hay una caja abierta desde otro día')

  const enCaja = await comoPersona(cajera.correo)
  const { data: platillo } = await enCaja.from('products').select('id').single().throwOnError()
  const { data: pedido } = await enCaja
    .rpc('crear_pedido_local', {
      p_branch_id: sucursal,
      p_tipo: 'para_llevar',
      p_items: [{ product_id: platillo.id, quantity: 1 }],
      p_clave: randomUUID(),
    })
    .throwOnError()
  // The payments add up to 300 + 200 = 500, which is the dish at 450 plus a tip of 50. The panel
  // must show $450, so a figure of $500 would mean that the tip was counted as a sale.
  await enCaja
    .rpc('cobrar_cuenta', {
      p_order_ids: [(pedido as { order_id: string }).order_id],
      p_pagos: [
        { metodo: 'efectivo', monto: 300 },
        { metodo: 'tarjeta', monto: 200 },
      ],
      p_descuento: 0,
      p_propina: 50,
      p_session_id: caja.id,
      p_clave: randomUUID(),
    })
    .throwOnError()
  await enCaja
    .rpc('registrar_conflicto_sync', {
      p_op_id: randomUUID(),
      p_tipo: 'cobrar',
      p_payload: {},
      p_error: 'La cuenta ya se cobró',
      p_branch: sucursal,
    })
    .throwOnError()

  await expect(ventas).toContainText('$450')
  // The same sale stands above, beside the other branches': until it came there, too, the panel had two sums for today.
  await expect(page.getByRole('row', { name: /^Centro/ })).toContainText('$450')
  await expect(page.locator('section').filter({ hasText: 'Cuentas cobradas hoy' }).last()).toContainText(
    'ticket $450',
  )
  await expect(pendientes).not.toContainText('Haz tu primer pedido')
  await page.reload()
  await pendientes.getByRole('link', { name: '1 diferencia de caja por revisar' }).click()
  await expect(page.getByText('La cuenta ya se cobró')).toBeVisible()
  await page.getByRole('button', { name: 'Marcar como revisada' }).click()
  await expect(page.getByText('La cuenta ya se cobró')).toHaveCount(0)
  await page.goBack()
  // The till is still open, so its notice has to remain. Waiting for it first also means the list
  // has been filled before the absence of the other notice is checked.
  await expect(pendientes).toContainText('Hay una caja abierta desde otro día')
  await expect(pendientes).not.toContainText('diferencia de caja')
})
