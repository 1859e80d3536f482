/*
 * Checks that a 390-pixel phone stays usable with doubled letters, and that high contrast still
 * shows which tab is chosen. A cashier's page opens the till and later places a public order,
 * while an admin's page in a second context goes through the office screens. Most of the checks
 * are geometric: page width, right edges and whole elements in view. Since such measurements are
 * read once, the code first waits for a heading or focus that shows the screen is ready.
 */
import { expect, type Locator, type Page, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'

test.use({ viewport: { width: 390, height: 844 } })

/** As who sets them in the browser, not as who zooms: the window keeps its width. */
async function doblarLetras(page: Page): Promise<void> {
  // This speaks the Chrome DevTools Protocol, so the tests here need a Chromium browser. The
  // setting is made page by page, which is why both pages pass through this function.
  const navegador = await page.context().newCDPSession(page)
  await navegador.send('Page.enable')
  // The usual standard size is 16, so 32 doubles text that is sized relative to it.
  await navegador.send('Page.setFontSizes', { fontSizes: { standard: 32 } })
}

/**
 * Fits a computed colour with zero opacity, such as rgba(0, 0, 0, 0).
 */
const SIN_FONDO = /, 0\)$/
/**
 * The scroll width grows past the window as soon as something sticks out sideways, so 390 means
 * that nothing does.
 */
const anchoDePagina = (page: Page) => page.locator('html').evaluate(({ scrollWidth }) => scrollWidth)
const orillaDerecha = (algo: Locator) => algo.evaluate((suyo) => suyo.getBoundingClientRect().right)

test('with letters twice as large, or in high contrast, a phone still sells, leads on and takes orders', async ({
  page,
  browser,
}) => {
  const { atender, contratar, entrar, sitio } = await abrirConMenu({ 'Taco de cochinita pibil': 34 })
  await doblarLetras(page)
  const caja = await atender(page, 'cajero')
  // Pressed without an amount to bring up a notice whose letters can be measured. Its 26px is what
  // 13px becomes at double size, so the notice follows the setting too.
  await caja.dialogo('Apertura de Caja').getByRole('button', { name: 'Abrir Caja' }).click()
  await expect(caja.aviso('Ingresa un monto válido')).toHaveCSS('font-size', '26px')
  await caja.abrir(500)
  await expect(page.getByRole('gridcell').getByText('$34.00')).toBeInViewport({ ratio: 1 })
  await caja.boton('Caja Abierta').click()
  expect(await orillaDerecha(caja.dialogo().getByText('Se ve al cerrar').last())).toBeLessThan(390)

  const oficina = await (await browser.newContext({ viewport: { width: 390, height: 844 } })).newPage()
  await doblarLetras(oficina)
  await entrar(oficina, (await contratar('admin', 'Ana López')).correo, sitio)
  await expect(oficina.getByRole('button', { name: 'Abrir el menú' })).toBeInViewport({ ratio: 1 })
  for (const pantalla of ['call-center', 'usuarios', 'clientes', 'cocina']) {
    await oficina.goto(`${sitio}/pos/${pantalla}`)
    await expect(oficina.getByRole('heading', { level: 1 })).toBeVisible()
    // The second argument names the screen in the failure message, as the loop checks several with
    // the same line.
    expect(await anchoDePagina(oficina), pantalla).toBe(390)
  }

  await oficina.goto(`${sitio}/pos/mesas`)
  await oficina.getByRole('button', { name: /^Mesa 5/ }).click()
  await oficina.getByRole('button', { name: /^Taco/ }).first().click()
  await oficina.getByRole('button', { name: /^Ver Pedido/ }).click()
  expect(await orillaDerecha(oficina.getByRole('button', { name: /^Agregar uno de Taco/ }))).toBeLessThan(390)

  // High contrast leaves no surface but those that tell what is chosen.
  await oficina.emulateMedia({ forcedColors: 'active' })
  await oficina.goto(`${sitio}/pos/usuarios`)
  const pestana = (selected: boolean) => oficina.getByRole('tab', { selected }).first()
  await expect(pestana(false)).toHaveCSS('background-color', SIN_FONDO)
  await expect(pestana(true)).not.toHaveCSS('background-color', SIN_FONDO)

  await page.goto(`${sitio}/menu`)
  // Before the scripts have come, what is pressed there leads on, and puts nothing into the cart.
  await expect(page.locator('#primera-vista')).toHaveCount(0)
  await page.getByRole('button', { name: 'Ver Taco' }).click()
  await page.getByRole('button', { name: /^Agregar · / }).click()
  // The name must fit into its own box: a word too long for the line would push scrollWidth beyond
  // clientWidth.
  const linea = page.getByRole('article', { name: 'Taco de cochinita pibil' })
  // No word is broken.
  expect(
    await linea.getByRole('heading').evaluate((nombre) => nombre.scrollWidth <= nombre.clientWidth),
  ).toBe(true)
  const alPedido = page.getByRole('link', { name: 'Continuar al pedido' })
  await expect(alPedido).toBeInViewport({ ratio: 1 })
  await alPedido.click()
  await page.getByLabel('Tu nombre').fill('Ana Ruiz')
  await page.getByLabel('WhatsApp (10 dígitos)').fill('5512345678')
  for (const paso of ['Notas para la cocina', 'Forma de pago', 'Confirma tu pedido']) {
    await page.getByRole('button', { name: 'Continuar' }).click()
    // Focus on the new heading tells that the step has changed, so the width below is that of the
    // new step and not of the one before.
    await expect(page.getByRole('heading', { name: paso })).toBeFocused()
    expect(await anchoDePagina(page), paso).toBe(390)
  }
})
