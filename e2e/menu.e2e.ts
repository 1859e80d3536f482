/*
 * Runs a cashier's till and an admin's office side by side to show that menu changes reach a till
 * that is never reloaded. The till takes a dish into its round first; the office then changes a
 * price and marks that dish as sold out in one branch. The till must show both changes, and the
 * other branch must go on selling.
 */
import { expect, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'

test('a till that is open sells at the new price, and only one branch has run out of a dish', async ({
  page,
  browser,
}) => {
  const { backend, empresa, atender, contratar, entrar, sitio } = await abrirConMenu({
    Taco: 30,
    Horchata: 25,
  })
  // The second branch exists before either page loads, so both know it from the start.
  await backend
    .from('branches')
    .insert({ company_id: empresa, name: 'Norte', slug: 'norte', display_order: 9 })
    .throwOnError()
  const caja = await atender(page, 'cajero')
  await caja.abrir(500)
  await caja.pedirParaLlevar('Horchata')

  // A context of its own keeps the admin's session apart from the cashier's, so both stay signed
  // in at once.
  const oficina = await (await browser.newContext()).newPage()
  await entrar(oficina, (await contratar('admin', 'Ana López')).correo, sitio)
  await oficina.goto(`${sitio}/pos/menu-admin`)
  await oficina.getByRole('button', { name: /Taco/ }).first().click()
  const editor = oficina.getByRole('dialog', { name: 'Taco' })
  await editor.getByRole('textbox', { name: 'Precio', exact: true }).first().fill('35')
  await editor.getByRole('button', { name: 'Guardar' }).click()
  await expect(oficina.getByText('Taco quedó guardado.')).toBeVisible()
  const horchata = oficina.getByRole('switch', { name: 'Horchata disponible en Centro' })
  await horchata.press('Space')
  await expect(horchata).not.toBeChecked()
  await expect(oficina.getByText('Horchata agotado por hoy en Centro')).toBeVisible()
  // Whoever has no mouse goes on from here to the next dish.
  await expect(horchata).toBeFocused()
  await expect(oficina.getByText('Horchata agotado por hoy en Centro')).toBeVisible()

  // The dish was already in the round when it ran out. It is flagged there rather than dropped
  // silently, and the cashier takes it off.
  await expect(caja.ticket).toContainText('Horchata Agotado')
  await caja.boton('Quitar Horchata').click()
  await expect(caja.boton('Horchata')).toHaveCount(0)
  await caja.pedirParaLlevar('Taco')
  // 35 instead of 30: the new price arrived while the page stood open, and the order created next
  // carries it too.
  await caja.boton('Enviar a cocina $35.00').click()
  await expect(caja.aviso('Orden creada')).toContainText('$35.00')

  await oficina.getByRole('button', { name: 'Centro' }).click()
  await oficina.getByRole('menuitemradio', { name: 'Norte' }).click()
  await expect(oficina.getByRole('switch', { name: 'Horchata disponible en Norte' })).toBeChecked()
  await oficina
    .getByRole('button', { name: /Horchata/ })
    .first()
    .click()
  await expect(oficina.getByText('Encendido. Agotado hoy en Centro; en las demás se vende.')).toBeVisible()
  // A context opened by hand is not the one behind the page fixture, so the test closes it itself.
  await oficina.context().close()
})
