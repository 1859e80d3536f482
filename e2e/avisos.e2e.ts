/*
 * Signs in as different members of the staff and checks which open matters the bar above shows to
 * each of them, and how that changes. Each test gets a restaurant of its own from
 * abrirConPendientes, which writes the open matters through the backend client and hands back the
 * restaurant's helpers together with the waiter. The tests then alter those same rows behind the
 * open page and expect the screen to follow without a reload. The counts they look for therefore
 * depend on the rows inserted there: another row can change them all.
 */
import { expect, test } from '@playwright/test'
import { abrirRestaurante } from './apoyo/restaurante.ts'

/**
 * Swedish formatting writes a date as YYYY-MM-DD, which is what due_date takes. The zone decides
 * which day it is: at 03:00 UTC on the 10th it is still the 9th in Mexico City, so yesterday is
 * the 8th.
 */
const ayer = new Intl.DateTimeFormat('sv-SE', { timeZone: 'America/Mexico_City' }).format(
  Date.now() - 24 * 60 * 60 * 1000,
)

/** A branch with one matter of each kind; the checklist that repeats is only a pattern and nobody's task. */
async function abrirConPendientes() {
  const restaurante = await abrirRestaurante()
  const { backend, empresa: company_id, sucursal: branch_id } = restaurante
  const mesero = await restaurante.contratar('mesero', 'Luis Prado')

  // The minimum equals the 5 kg put in stock below, so the alert is tested right on its limit:
  // having just the minimum already counts as low.
  const { data: insumo } = await backend
    .from('ingredients')
    .insert({ company_id, name: 'Aguacate', unit: 'kg', min_stock_alert: 5 })
    .select('id')
    .single()
    .throwOnError()
  await backend
    .from('branch_stock')
    .insert({ company_id, branch_id, ingredient_id: insumo.id, current_stock: 5 })
    .throwOnError()
  await backend
    .from('orders')
    .insert({ company_id, branch_id, order_type: 'delivery', total: 180 })
    .throwOnError()
  const { data: area } = await backend
    .from('checklist_areas')
    .insert({ company_id, name: 'Cocina' })
    .select('id')
    .single()
    .throwOnError()
  const { data: plantilla } = await backend
    .from('checklist_templates')
    .insert({ company_id, area_id: area.id, name: 'Cierre de cocina' })
    .select('id')
    .single()
    .throwOnError()
  const asignacion = { branch_id, template_id: plantilla.id, assigned_to: mesero.id, due_date: ayer }
  await backend
    .from('checklist_assignments')
    .insert([
      { ...asignacion, due_time: '22:30' },
      { ...asignacion, recurring_days: ['monday'] },
    ])
    .throwOnError()
  return { ...restaurante, mesero }
}

test('the administrator sees what needs attention, as it comes and goes', async ({ page }) => {
  const { backend, sucursal, contratar, entrar } = await abrirConPendientes()
  await entrar(page, (await contratar('admin', 'Ana López')).correo)

  const campana = page.getByRole('button', { name: /^Notificaciones/ })
  await expect(campana).toContainText('3')
  await campana.click()
  const panel = page.getByRole('dialog', { name: 'Notificaciones' })
  await expect(panel).toContainText('3 alertas')
  await expect(panel).toContainText('Críticas (2)')
  await expect(panel).toContainText('Stock bajo: 5 kg (mín: 5)')
  await expect(panel).toContainText('1 pedido sin repartidor')
  await expect(panel).toContainText('Operativas (1)')
  await expect(panel).toContainText('Cierre de cocina - Luis Prado')

  await backend.from('orders').update({ status: 'cancelado' }).eq('branch_id', sucursal).throwOnError()
  await expect(panel).toContainText('Críticas (1)')

  // The branch's own minimum takes precedence over the 5 of the ingredient. The stock stays at 5
  // kg, so the alert remains and only its text changes.
  await backend.from('branch_stock').update({ min_stock_alert: 8 }).eq('branch_id', sucursal).throwOnError()
  await expect(panel).toContainText('Stock bajo: 5 kg (mín: 8)')

  await panel.getByRole('button', { name: 'Aguacate' }).click()
  await expect(page).toHaveURL(/\/pos\/inventario$/)
  await expect(panel).toBeHidden()
})

test('a co-administrator has no bell', async ({ page }) => {
  const { contratar, entrar } = await abrirConPendientes()
  await entrar(page, (await contratar('co_admin', 'Eva Ruiz')).correo)
  // Waiting for a button that is there proves the bar has been drawn. Without it, the count of
  // zero below would also pass on a page still loading.
  await expect(page.getByRole('button', { name: 'Cambiar tema' })).toBeVisible()
  await expect(page.getByRole('button', { name: /^Notificaciones/ })).toHaveCount(0)
})

test('a person sees the own checklists that are due, and is led to them', async ({ page }) => {
  const { backend, mesero, entrar } = await abrirConPendientes()
  await entrar(page, mesero.correo)
  const boton = page.getByRole('button', { name: /^Checklists pendientes/ })
  await expect(boton).toContainText('1')

  // The buttons must not move: whoever reaches for one would press another that has come into its place.
  const vecino = page.getByRole('banner').getByText('Centro')
  const lugar = await vecino.boundingBox()
  // A handler that does nothing leaves the request unanswered, which holds the page in the state
  // before its checklists are known.
  await page.route(/checklist_assignments/, () => {})
  await page.reload()
  await expect.poll(() => vecino.boundingBox()).toEqual(lugar)
  await page.unrouteAll()
  await page.reload()
  await expect(boton).toContainText('1')
  await boton.click()
  await page.getByRole('button', { name: /Cierre de cocina.*22:30.*Pendiente/ }).click()
  await expect(page).toHaveURL(/\/pos\/mis-checklists$/)

  // This changes both of the waiter's rows, the recurring pattern too, and still the button must
  // go back to 1.
  const pasarA = (status: 'completed' | 'rejected') =>
    backend.from('checklist_assignments').update({ status }).eq('assigned_to', mesero.id).throwOnError()
  await pasarA('completed')
  await expect(boton).toHaveCount(0)
  // Sent back, it is his again, and whoever sent it back has been told so.
  await pasarA('rejected')
  await expect(boton).toContainText('1')
})
