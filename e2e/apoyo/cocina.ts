/*
 * Brings a page to the kitchen's dispatch screen: an admin stores the PIN, a cook signs in within
 * a separate browser context, and typing that same PIN unlocks the screen.
 */
import { type Browser, expect, type Page } from '@playwright/test'
import type { abrirRestaurante } from './restaurante.ts'

export async function teclearPin(page: Page, pin: string): Promise<void> {
  // Keys go to whatever the page shows at that moment, so typed before the prompt they could be
  // lost.
  await expect(page.getByText('Ingresa tu PIN de área')).toBeVisible()
  await page.keyboard.type(pin)
  await page.keyboard.press('Enter')
}

/** The kitchen's own screen, on a device of its own, for whoever hands the dishes out. */
export async function abrirExpedidor(
  browser: Browser,
  { comoPersona, contratar, entrar, sitio, sucursal }: Awaited<ReturnType<typeof abrirRestaurante>>,
): Promise<Page> {
  const admin = await comoPersona((await contratar('admin', 'Ana Ríos')).correo)
  await admin
    .rpc('kds_guardar_pin', { p_branch: sucursal, p_campo: 'pin_expedidor', p_pin: '5555' })
    .throwOnError()
  const page = await (await browser.newContext()).newPage()
  await entrar(page, (await contratar('cocinero', 'Beto Luna')).correo)
  await page.goto(`${sitio}/pos/cocina?pantalla=1`)
  await teclearPin(page, '5555')
  return page
}
