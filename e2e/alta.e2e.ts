/*
 * Follows one restaurant from the platform's start page through sign-up, the mailed link and the
 * welcome steps to its first paid order, then tries to sign up a second one under the same name.
 * It is a single test because each stage needs what the one before left behind: the account, the
 * confirmed address, the dish, the open till. The platform answers on localhost and the restaurant
 * on a subdomain of it, both on the port of baseURL.
 */
import { randomUUID } from 'node:crypto'
import { expect, test } from '@playwright/test'
import { enlaceRecibido } from '../server/pruebas/enlaceRecibido.ts'
import { enLaCaja } from './apoyo/caja.ts'

const CLAVE = 'Tinto con pan 7'

test('a restaurant signs up, takes its first steps and charges its first order', async ({
  page,
  browser,
  baseURL,
}) => {
  const puerto = new URL(baseURL ?? '').port
  const plataforma = `http://localhost:${puerto}`
  // The mail address differs at each run, but the restaurant's name does not: the run needs a
  // server where cafe-nino is still free.
  const correo = `ana-${randomUUID().slice(0, 8)}@recorrido.test`
  const boton = (name: string | RegExp) => page.getByRole('button', { name })

  await page.goto(plataforma)
  await page.getByRole('banner').getByRole('link', { name: 'Crear cuenta' }).click()
  await page.getByLabel('Nombre del restaurante').fill('Café Niño')
  await expect(page.getByText('cafe-nino.tavrix.mx está disponible')).toBeVisible()
  await page.getByLabel('País').selectOption('Colombia')
  await expect(page.getByText('Moneda COP · zona horaria America/Bogota')).toBeVisible()
  await boton('Continuar').click()
  await expect(page.getByLabel('Tu nombre')).toBeFocused()
  await page.getByLabel('Tu nombre').fill('Ana Niño')
  await page.getByLabel('Teléfono / WhatsApp').fill('300 123 4567')
  // Wrong on purpose, with an x in front, so that the correction after sign-up has something to
  // correct.
  await page.getByLabel('Correo').fill(`x${correo}`)
  await page.getByLabel('Contraseña', { exact: true }).fill(CLAVE)
  await page.getByRole('checkbox').check()
  await boton('Crear mi restaurante').click()
  const listo = page.getByRole('heading', { name: '¡Tu restaurante está listo!' })
  await expect(listo).toBeFocused()
  await boton('¿No es tu correo? Corrígelo').click()
  await page.getByLabel('Tu correo').fill(correo)
  await boton('Mandarlo a este correo').click()
  await expect(page.getByText(`Te mandamos un correo a ${correo}.`)).toBeVisible()
  await expect(listo).toBeFocused()

  // Nobody comes in before the address is proven, whatever the password.
  await page.getByRole('link', { name: 'Ir a iniciar sesión' }).click()
  await page.getByLabel('Correo electrónico').fill(correo)
  await page.getByLabel('Contraseña', { exact: true }).fill(CLAVE)
  await boton('Iniciar sesión').click()
  await expect(page.getByText('Falta confirmar tu correo')).toBeVisible()
  // The link is looked up for the corrected address, which also shows that the second mail went
  // out.
  await page.goto(await enlaceRecibido(process.env.DATOS_DE_RECORRIDOS ?? '', correo))
  // The restaurant's own address has not asked for this link: the platform's page did.
  await expect(page.getByText(correo)).toBeVisible()
  await boton('Entrar').click()
  await expect(page.getByText('Paso 1 de 5 · Tu negocio')).toBeVisible()
  // The first of five steps already counts as done: 1 / 5 is 20%.
  await expect(page.getByText('20%', { exact: true })).toBeVisible()
  expect(page.url()).toBe(`http://cafe-nino.localhost:${puerto}/pos/bienvenida`)

  await boton('Guardar y continuar').click()
  await expect(page.getByRole('heading', { name: 'Tu primera sucursal' })).toBeVisible()
  // Permission and position have to be set before the button asks the browser for them.
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ latitude: 4.65, longitude: -74.06 })
  await boton('Usar mi ubicación actual').click()
  // A delivery cost of 0 is still a cost, so the form goes on asking for the distance.
  await page.getByLabel('Costo de envío').fill('0')
  await expect(page.getByText(/^Escribe hasta cuántos kilómetros repartes/)).toBeVisible()
  await page.getByLabel('Reparte hasta (km a la redonda)').fill('2.5')
  await boton('Guardar y continuar').click()
  await page.getByLabel('Producto 1', { exact: true }).fill('Tinto')
  // With Colombian pesos the dot groups thousands: this is three thousand five hundred, not three
  // and a half. The sale's notice below confirms it.
  await page.getByLabel('Precio').first().fill('3.500')
  await boton('Guardar y continuar').click()
  await expect(page.getByRole('heading', { name: 'Invita a tu equipo' })).toBeVisible()
  await boton('Saltar').click()
  await boton('Abrir caja y hacer mi primer pedido').click()

  const caja = enLaCaja(page)
  await caja.abrir(50_000)
  await caja.boton(/^Tinto/).click()
  // Pressed before a table is chosen, so the tables are offered first; the second press then asks
  // for the number of guests.
  await caja.boton(/^Enviar a cocina/).click()
  await caja.boton(/^Mesa 1/).click()
  await caja.boton(/^Enviar a cocina/).click()
  await caja.dialogo('¿Cuántas personas?').getByRole('button', { name: '2' }).click()
  await caja.abrirCuenta(/^Mesa 1/)
  await caja.cobrarEnEfectivo(5000)
  // The \s also accepts a no-break space after the sign, and the lookahead refuses decimals such
  // as 3.500,00.
  await expect(caja.aviso('Venta finalizada')).toContainText(/\$\s3\.500(?!,)/)
  await caja.boton('Retiro').click()
  await expect(caja.boton(/^\$\s100\.000$/)).toBeVisible()
  await page.goto(`http://cafe-nino.localhost:${puerto}/pos/sucursales`)
  await boton('Zona de reparto de Sucursal principal').click()
  // Typed as 2.5 and shown with a decimal comma, so the value was read as a number and not as 25.
  await expect(page.getByLabel('Reparte hasta (km a la redonda)')).toHaveValue('2,5')
  await page.goto(`http://cafe-nino.localhost:${puerto}/pos/configuracion?tab=marca`)
  // No step above fills in a tax, so the 8 was set without anybody typing it.
  await expect(page.getByLabel('Impuesto incluido (%)')).toHaveValue('8')

  // A new context shares no cookies or storage with the first, so this visitor is not signed in.
  const otra = await (await browser.newContext()).newPage()
  await otra.goto(`${plataforma}/alta`)
  await otra.getByLabel('Nombre del restaurante').fill('Café Niño')
  await expect(otra.getByText('Esa dirección ya la usa otro restaurante.')).toBeVisible()
  await otra.getByRole('button', { name: 'cafe-nino-restaurante' }).click()
  await expect(otra.getByText('cafe-nino-restaurante.tavrix.mx está disponible')).toBeVisible()
  await otra.context().close()
})
