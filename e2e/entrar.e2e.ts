import AxeBuilder from '@axe-core/playwright'
import { expect, type Page, test } from '@playwright/test'
import { enlaceRecibido } from '../server/pruebas/enlaceRecibido.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

const RECHAZO = 'Correo o contraseña incorrectos. Revísalos e intenta de nuevo.'
const CADUCADO = 'El enlace caducó o ya se usó. Pide uno nuevo.'

async function faltasGraves(page: Page): Promise<string[]> {
  const { violations } = await new AxeBuilder({ page }).analyze()
  return violations.filter(({ impact }) => impact === 'serious' || impact === 'critical').map(({ id }) => id)
}

test('a wrong password is said and forgotten on typing; the right one leads to the work of the role', async ({
  page,
}) => {
  const { sitio, contratar } = await abrirRestaurante()
  const { correo, clave } = await contratar('cajero', 'Caro Ruiz')
  const campoCorreo = page.getByLabel('Correo electrónico')
  const campoClave = page.getByLabel('Contraseña', { exact: true })

  await page.goto(`${sitio}/pos`)
  await expect(page.getByText('Entra al sistema de La Prueba')).toBeVisible()
  await expect(page.getByRole('link', { name: 'Volver al sitio' })).toHaveCount(0)
  expect(await faltasGraves(page)).toEqual([])

  await campoCorreo.fill(correo)
  await campoClave.fill('otra-cosa')
  await campoClave.press('Enter')
  await expect(page.getByText(RECHAZO)).toBeVisible()
  await expect(campoClave).toHaveAccessibleDescription(RECHAZO)
  await expect(campoClave).toBeFocused()
  await page.getByRole('button', { name: 'Mostrar contraseña' }).click()
  await expect(campoClave).toHaveAttribute('type', 'text')
  await expect(campoClave).toHaveValue('otra-cosa')
  await expect(campoCorreo).toHaveValue(correo)
  await campoClave.press('End')
  await campoClave.press('s')
  await expect(page.getByText(RECHAZO)).toHaveCount(0)

  await page.route(
    '**/auth/v1/token**',
    (ruta) => ruta.fulfill({ status: 429, json: { code: 'over_request_rate_limit', message: '' } }),
    { times: 1 },
  )
  await campoClave.press('Enter')
  await expect(page.getByText('Espera 15 minutos')).toBeVisible()
  await campoClave.fill(clave)
  await page.getByRole('button', { name: 'Iniciar sesión' }).click()
  await page.waitForURL('**/pos/caja')
  await page.goto(`${sitio}/pos`)
  await page.waitForURL('**/pos/caja')
})

test("the staff's door is seen in the restaurant's colours alone", async ({ page }) => {
  const { backend, sitio, empresa } = await abrirRestaurante()
  await backend
    .from('companies')
    .update({ branding: { primary_color: '#B91C1C' } })
    .eq('id', empresa)
    .throwOnError()
  await page.route(/resolve_company/, async (ruta) => {
    await new Promise((seguir) => setTimeout(seguir, 500))
    await ruta.continue()
  })
  await page.addInitScript(`
    globalThis.vistos = new Set()
    requestAnimationFrame(function mirar() {
      const boton = document.querySelector('[type=submit]')
      if (boton?.checkVisibility({ opacityProperty: true })) vistos.add(getComputedStyle(boton).backgroundColor)
      requestAnimationFrame(mirar)
    })`)
  await page.goto(`${sitio}/pos`)
  await expect(page.getByText('Entra al sistema de La Prueba')).toBeVisible()
  await page.waitForTimeout(300)
  expect(await page.evaluate('[...vistos]')).toHaveLength(1)
})

test('what is typed and pressed before any script has arrived counts, and only strangers are asked to sign in', async ({
  page,
}) => {
  const { sitio, contratar } = await abrirRestaurante()
  const { correo, clave } = await contratar('cajero', 'Caro Ruiz')
  let llegar = () => {}
  async function abrir(ruta: string): Promise<void> {
    const llegan = new Promise<void>((listo) => {
      llegar = listo
    })
    await page.unrouteAll()
    await page.route('**/assets/*.js', async (guion) => {
      await llegan
      await guion.continue()
    })
    await page.goto(`${sitio}${ruta}`, { waitUntil: 'commit' })
  }
  const aviso = page.getByRole('checkbox')
  const deCliente = {
    Nombre: 'Ana Ruiz',
    Teléfono: '55 1234 5678',
    'Correo electrónico': 'ana@x.mx',
    Contraseña: 'secreta',
  }
  await abrir('/registro')
  for (const [campo, texto] of Object.entries(deCliente)) {
    await page.getByLabel(campo, { exact: true }).fill(texto)
  }
  await aviso.click()
  await page.getByLabel('Nombre', { exact: true }).press('Home')
  llegar()
  await expect(aviso).toBeChecked()
  await page.keyboard.type('Doña ')
  for (const [campo, texto] of Object.entries({ ...deCliente, Nombre: 'Doña Ana Ruiz' })) {
    await expect(page.getByLabel(campo, { exact: true })).toHaveValue(texto)
  }

  await abrir('/pos')
  await page.getByLabel('Correo electrónico').fill(correo)
  await page.getByLabel('Contraseña', { exact: true }).fill(clave)
  await page.getByLabel('Contraseña', { exact: true }).press('Enter')
  await expect(page.getByRole('button', { name: 'Iniciar sesión' })).toHaveAttribute('aria-busy', 'true')
  expect(page.url()).toBe(`${sitio}/pos`)
  const cortado = page.waitForEvent('requestfailed')
  await page.context().setOffline(true)
  llegar()
  await cortado
  await page.context().setOffline(false)
  await page.waitForURL('**/pos/caja')

  await abrir('/pos')
  await expect(page.locator('#primera-vista')).toBeAttached()
  await expect(page.getByLabel('Contraseña', { exact: true })).toBeHidden()
  llegar()
  await page.waitForURL('**/pos/caja')
})

test('somebody without a role is told so and can leave', async ({ page }) => {
  const { sitio, backend, contratar } = await abrirRestaurante()
  const { id, correo, clave } = await contratar('mesero', 'Iker Sosa')
  await backend.from('user_roles').delete().eq('user_id', id).throwOnError()
  const entrar = async (quien: string) => {
    await page.getByLabel('Correo electrónico').fill(quien)
    await page.getByLabel('Contraseña', { exact: true }).fill(clave)
    await page.getByRole('button', { name: 'Iniciar sesión' }).click()
  }
  await page.goto(`${sitio}/pos`)
  await entrar(correo)
  await page.getByRole('button', { name: 'Cerrar Sesión' }).click()
  await expect(page.getByRole('heading', { name: 'Bienvenido de vuelta' })).toBeVisible()

  // A kitchen's screen in another window is nobody: the next cashier signs in beside it.
  const pantalla = `cocina-${id}@pantallas.invalid`
  await backend.auth.admin.updateUserById(id, { email: pantalla, email_confirm: true })
  const dentro = page.waitForResponse(/\/auth\/v1\/token/)
  await entrar(pantalla)
  await dentro
  await page.reload()
  await entrar((await contratar('cajero', 'Eva Luna')).correo)
  await page.waitForURL('**/pos/caja')
})

test('when the role cannot be read the form says so and takes another try', async ({ page }) => {
  const { sitio, contratar } = await abrirRestaurante()
  const { correo, clave } = await contratar('mesero', 'Iker Sosa')
  await page.route(/\/rest\/v1\/user_roles/, (ruta) =>
    ruta.fulfill({ status: 500, json: { message: 'caída' } }),
  )
  await page.goto(`${sitio}/pos`)
  await page.getByLabel('Correo electrónico').fill(correo)
  await page.getByLabel('Contraseña', { exact: true }).fill(clave)
  await page.getByRole('button', { name: 'Iniciar sesión' }).click()
  await expect(page.getByText('No pudimos confirmar tu puesto. Inténtalo de nuevo.')).toBeVisible()
  // Pressed while the backend still fails: once it answers, the page may be gone before anybody presses.
  await page.getByRole('button', { name: 'Iniciar sesión' }).click()
  await page.unroute(/\/rest\/v1\/user_roles/)
  await page.waitForURL('**/pos/mesas')
})

test('a forgotten password is replaced through the link in the mail, which works once', async ({ page }) => {
  const { sitio, contratar } = await abrirRestaurante()
  const { correo, clave } = await contratar('mesero', 'Lía Mora')
  const otro = await contratar('cajero', 'Caro Ruiz')
  await page.goto(`${sitio}/pos`)
  await page.getByLabel('Correo electrónico').fill(correo)
  await page.getByLabel('Contraseña', { exact: true }).fill(clave)
  await page.getByRole('button', { name: 'Iniciar sesión' }).click()
  await page.waitForURL('**/pos/mesas')
  await page.evaluate(() => localStorage.clear())

  await page.goto(`${sitio}/pos`)
  await page.getByRole('link', { name: '¿Olvidaste tu contraseña?' }).click()
  await expect(page.getByRole('link', { name: 'Volver a iniciar sesión' })).toHaveAttribute('href', '/pos')
  await page.getByLabel('Correo electrónico').fill(correo)
  await page.getByRole('button', { name: 'Enviar enlace' }).click()
  await expect(page.getByRole('heading', { name: 'Revisa tu correo' })).toBeVisible()

  const enlace = await enlaceRecibido(process.env.DATOS_DE_RECORRIDOS ?? '', correo)
  await page.goto(enlace)
  expect(page.url()).toBe(`${sitio}/restablecer?de=pos`)
  const guardar = async (nueva: string, repetida = nueva) => {
    await page.getByLabel('Contraseña nueva').fill(nueva)
    await page.getByLabel('Repítela').fill(repetida)
    await page.getByRole('button', { name: 'Guardar contraseña' }).click()
  }
  await guardar('siete77')
  await expect(page.getByText('Usa al menos 8 caracteres.')).toBeVisible()
  await guardar('limonada-1', 'limonada-2')
  await expect(page.getByText('Las contraseñas no coinciden.')).toBeVisible()
  await guardar(clave)
  await expect(page.getByText('Esa es tu contraseña actual. Escribe una distinta.')).toBeVisible()
  await guardar('limonada-1')
  await expect(page.getByRole('heading', { name: 'Contraseña actualizada' })).toBeVisible()
  await page.waitForURL('**/pos/mesas')

  await page.goto(enlace)
  await expect(page.getByText(CADUCADO)).toBeVisible()
  await expect(page.getByRole('button', { name: 'Enviar enlace' })).toBeVisible()

  // Somebody who has never signed in at this address gets the link to the platform's own, and is asked there.
  await page.getByLabel('Correo electrónico').fill(otro.correo)
  await page.getByRole('button', { name: 'Enviar enlace' }).click()
  await expect(page.getByRole('heading', { name: 'Revisa tu correo' })).toBeVisible()
  await page.goto(await enlaceRecibido(process.env.DATOS_DE_RECORRIDOS ?? '', otro.correo))
  await expect(page.getByText(otro.correo)).toBeVisible()
  expect(new URL(page.url()).hostname).toBe('localhost')
  await page.getByRole('button', { name: 'Entrar' }).click()
  await guardar('limonada-3')
  await page.waitForURL('**/pos/caja')
})
