import { expect, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'

test.use({ timezoneId: 'UTC' })

/** A zone where it is another day than in Greenwich, whenever this runs, and stays so for the next hour. */
const timezone = new Date().getUTCHours() < 10 ? 'Pacific/Pago_Pago' : 'Pacific/Kiritimati'

test("a device with another clock sells and counts by the branch's day", async ({ page }) => {
  const { backend, empresa, sucursal, categoria, atender } = await abrirConMenu({ Pozole: 120 })
  await backend.from('branches').update({ timezone }).eq('id', sucursal).throwOnError()
  const dia = new Intl.DateTimeFormat('es', { timeZone: timezone, weekday: 'long' }).format()
  const { data: promocion } = await backend
    .from('promotions')
    .insert({
      company_id: empresa,
      name: 'Hoy a mitad',
      promotion_type: 'fixed_price',
      price: 60,
      valid_days: [dia.normalize('NFD').replace(/\p{M}/gu, '')],
      valid_from_time: '00:00',
      valid_until_time: '23:59:59',
    })
    .select('id')
    .single()
    .throwOnError()
  await backend
    .from('promotion_items')
    .insert({ company_id: empresa, promotion_id: promocion.id, category_id: categoria, quantity: 1 })
    .throwOnError()

  const caja = await atender(page, 'cajero')
  await caja.abrir(500)
  await caja.boton('Promos').click()
  await expect(caja.boton(/^Hoy a mitad/)).toBeVisible()

  await page.goto(new URL('/pos/consumo', page.url()).href)
  await caja.boton('Agregar Pozole').click()
  await page.getByLabel('¿Quién').fill('Beto')
  await caja.boton(/^Registrar/).click()
  await expect(page.getByRole('heading', { name: 'Hoy (1)' })).toBeVisible()

  await page.goto(new URL('/pos/caja', page.url()).href)
  await caja.boton('Caja Abierta').click()
  await expect(caja.dialogo()).toContainText('Registros de hoy: 1')

  // The same at the end of a shift that began before midnight.
  const ayer = new Date(Date.now() - 90_000_000).toISOString()
  await backend
    .from('cash_register_sessions')
    .update({ opened_at: ayer })
    .eq('branch_id', sucursal)
    .throwOnError()
  await page.reload()
  await expect(caja.boton('Caja Abierta')).toContainText(/2[45]h/)
  await caja.boton('Caja Abierta').click()
  await expect(caja.dialogo()).toContainText('Registros de hoy: 1')
})
