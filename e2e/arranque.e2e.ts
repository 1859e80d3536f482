/*
 * Checks how pages start: what they load and paint first, whom they let in, and what survives a
 * lost network, a lost role or a new deploy. Journeys with staff open a restaurant of their own,
 * and the deploy journey serves its own copy of the client. Those that go offline sign in and wait
 * with esperarCopia before they cut the network and reload, so what shows afterwards must come
 * from the device.
 */
import { expect, test } from '@playwright/test'
import { esperarCopia } from './apoyo/esperarCopia.ts'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'
import { servirCopia } from './apoyo/versiones.ts'

// esperarCopia waits for navigator.serviceWorker.ready, which stays pending for as long as no
// worker is active.
test.use({ serviceWorkers: 'allow' })

const SIN_CONEXION = /^Sin conexión · trabajando sin internet · última conexión \d\d:\d\d/

test('the platform’s own page comes without the application', async ({ page, baseURL }) => {
  const pedidos: string[] = []
  page.on('request', (peticion) => pedidos.push(peticion.url()))
  await page.goto(`http://localhost:${new URL(baseURL ?? '').port}/`)
  await expect(page.getByRole('link', { name: 'Entrar', exact: true })).toBeVisible()
  // Checked before the click, because the sign-in page behind the link may well load the
  // application.
  expect(pedidos.filter((url) => url.includes('montarApp'))).toEqual([])
  await page.getByRole('link', { name: 'Entrar', exact: true }).click()
  await expect(page.getByRole('heading', { name: 'Bienvenido de vuelta' })).toBeVisible()
})

test('a page whose code does not arrive says so, and opens once it does', async ({ page }) => {
  const { sitio } = await abrirRestaurante()
  // A host that is just getting a new version answers with a page where it does not find a file yet.
  const pagina = { contentType: 'text/html', body: '<h1>Un momento</h1>' }
  // Only the first request for the entry script gets HTML. The test does not reload, so the
  // heading appears only if the page asks again by itself.
  await page.route('**/assets/index-*.js', (ruta) => ruta.fulfill(pagina), { times: 1 })
  await page.goto(`${sitio}/pos`)
  await expect(page.getByRole('heading', { name: 'Bienvenido de vuelta' })).toBeVisible()

  await page.route('**/assets/montarApp-*.js', (ruta) => ruta.abort())
  await page.goto(`${sitio}/nada`)
  await expect(page.getByRole('alert')).toContainText('Esta pantalla tuvo un problema')
  // The abort would otherwise still hold, and the reload behind the button would end in the same
  // alert.
  await page.unrouteAll()
  await page.getByRole('button', { name: 'Recargar' }).click()
  await expect(page.getByRole('heading', { name: 'Esta página no existe' })).toBeVisible()
})

test('the first paint of a page is already in its own colours', async ({ page }) => {
  const { backend, sitio, empresa, contratar, entrar } = await abrirRestaurante()
  const secciones = [{ tipo: 'hero', datos: { titulo: 'Aquí se cena' } }]
  await backend
    .from('company_content')
    .upsert({ company_id: empresa, content: { sitio: { tema: { id: 'urbano', colores: {} }, secciones } } })
    .throwOnError()
  const fondo = () => page.evaluate('getComputedStyle(document.body).backgroundColor')

  await page.goto(sitio)
  await expect(page.getByRole('heading', { name: 'Aquí se cena' })).toBeVisible()
  const delSitio = await fondo()
  await entrar(page, (await contratar('admin', 'Ana Solís')).correo)
  const claro = await fondo()
  await page.getByRole('button', { name: 'Cambiar tema' }).click()
  await expect.poll(fondo).not.toBe(claro)
  const oscuro = await fondo()

  // The application's code never arrives.
  await page.route('**/assets/*.js', () => {})
  // The script requests are left hanging, so the load event that goto normally waits for would not
  // come. Waiting for the commit alone lets the colour be read while no code has run.
  await page.goto(sitio, { waitUntil: 'commit' })
  await expect.poll(fondo).toBe(delSitio)
  await page.goto(`${sitio}/restablecer`, { waitUntil: 'commit' })
  await expect.poll(fondo).toBe(oscuro)
  // Were the two colours equal, the site's check above could pass on the staff's light background.
  expect(delSitio).not.toBe(claro)
})

test('the staff’s screens open to those whose work they are', async ({ page }) => {
  const { sitio, contratar, entrar } = await abrirRestaurante()
  // Nobody has signed in yet: the kitchen screen opens even so, while the tables screen sends the
  // visitor back to /pos.
  await page.goto(`${sitio}/pos/cocina`)
  await expect(page.getByRole('heading', { name: 'Pantalla de Cocina' })).toBeVisible()
  await page.goto(`${sitio}/pos/mesas`)
  await page.waitForURL(`${sitio}/pos`)

  const { correo } = await contratar('cajero', 'Caro Ruiz')
  await entrar(page, correo)
  await page.goto(`${sitio}/pos/dashboard`)
  await page.waitForURL(`${sitio}/pos/caja`)
})

test('a new restaurant’s administrator begins with the first steps, or puts them off', async ({ page }) => {
  const { backend, empresa, contratar, entrar } = await abrirRestaurante()
  // abrirRestaurante marks the first steps as completed. Clearing the mark before signing in is
  // what leads the administrator to the welcome page.
  await backend.from('companies').update({ onboarding_completed_at: null }).eq('id', empresa).throwOnError()
  const { correo } = await contratar('admin', 'Ana Solís')
  await entrar(page, correo)
  await page.waitForURL('**/pos/bienvenida')
  await page.getByLabel('Ciudad').fill('Querétaro')
  // The city has been typed but not saved, so this reload shows that the draft is kept. The later
  // one, at step 3, shows that finished steps stay marked as done.
  await page.reload()
  await expect(page.getByLabel('Ciudad')).toHaveValue('Querétaro')
  await page.getByRole('button', { name: 'Guardar y continuar' }).click()
  await page.getByLabel('Dirección').fill('Av. Juárez 5')
  await page.getByRole('button', { name: 'Guardar y continuar' }).click()
  await expect(page.getByText('Paso 3 de 5 · Menú')).toBeVisible()
  await page.reload()
  await expect(page.getByRole('button', { name: 'Sucursal (hecho)' })).toBeVisible()
  await page.getByRole('button', { name: 'Omitir por ahora' }).click()
  await page.waitForURL('**/pos/dashboard')
  await expect(page.getByRole('main')).toContainText('Ventas de hoy')
})

test('whoever loses the role leaves the screen at once, and cannot come back without network', async ({
  page,
}) => {
  const { backend, contratar, entrar } = await abrirRestaurante()
  const { id, correo } = await contratar('mesero', 'Iker Sosa')
  await entrar(page, correo)
  const permiso = () => page.evaluate(() => localStorage.getItem('tavrix-permiso-sin-conexion'))
  expect(await permiso()).toContain(id)
  // The role goes while the page is open, and the test neither reloads nor navigates, so the page
  // has to learn of it by itself and drop its stored permit.
  await backend.from('user_roles').delete().eq('user_id', id).throwOnError()
  await page.waitForURL(/\/pos$/)
  expect(await permiso()).toBeNull()
})

test('the till opens without network, as long as the permit lasts', async ({ page, context }) => {
  const { contratar, entrar } = await abrirRestaurante()
  const { correo } = await contratar('cajero', 'Caro Ruiz')
  await entrar(page, correo)
  await esperarCopia(page)
  const caja = page.getByRole('dialog', { name: 'Apertura de Caja' })

  await context.setOffline(true)
  await page.reload()
  await expect(caja).toBeVisible()
  await expect(page.getByText(SIN_CONEXION)).toBeAttached()

  // Moves the expiry one millisecond into the past and keeps the other fields, so the next offline
  // reload finds a permit that differs only in being out of date.
  await page.evaluate((clave) => {
    const permiso = JSON.parse(localStorage.getItem(clave) ?? '')
    localStorage.setItem(clave, JSON.stringify({ ...permiso, vence_en: Date.now() - 1 }))
  }, 'tavrix-permiso-sin-conexion')
  await page.reload()
  await expect(page.getByRole('heading', { name: 'Sin conexión desde hace mucho' })).toBeVisible()

  // No reload follows: the open page must notice the network and return to the till by itself.
  await context.setOffline(false)
  await expect(caja).toBeVisible()
  await expect(page.getByText(SIN_CONEXION)).toHaveCount(0)
})

test('a till gets its copy though a file of it was lost on the first visit', async ({ page, context }) => {
  const { sitio, contratar, entrar } = await abrirRestaurante()
  const linea = await abrirLinea()
  // Only paths with this name are refused. The rest of the page loads, so the till opens while one
  // file is missing from its copy.
  linea.poner('rechaza', /sonidococina/)
  await entrar(page, (await contratar('cajero', 'Caro Ruiz')).correo, linea.hacia(sitio))
  const caja = page.getByRole('dialog', { name: 'Apertura de Caja' })
  await expect(caja).toBeVisible()
  linea.poner('pasa')
  await esperarCopia(page)
  await context.setOffline(true)
  await page.reload()
  await expect(caja).toBeVisible()
  await linea.cerrar()
})

test('without network the staff’s frame still knows who works; it asks nobody for fonts', async ({
  page,
  context,
}) => {
  const { contratar, entrar } = await abrirRestaurante()
  const ajenas: string[] = []
  // Listens from before the sign-in, so the first visit counts as well as the offline reload. A
  // request is noted when it is sent, even if it then fails.
  page.on('request', (peticion) => {
    if (!new URL(peticion.url()).hostname.endsWith('localhost')) ajenas.push(peticion.url())
  })
  await entrar(page, (await contratar('admin', 'Ana Solís')).correo)
  await esperarCopia(page)
  await context.setOffline(true)
  await page.reload()
  await expect(page.getByRole('banner')).toContainText('Ana Solís')
  expect(ajenas).toEqual([])
})

test('an open tab hears of a new version and reloads into it once, alone', async ({ page, context }) => {
  const sitio = await servirCopia()
  const bienvenida = page.getByRole('heading', { name: 'Bienvenido de vuelta' })
  try {
    const otra = await context.newPage()
    await otra.goto(`${sitio.direccion}/pos`)
    await esperarCopia(otra)
    await page.goto(`${sitio.direccion}/pos`)
    await expect(bienvenida).toBeVisible()
    // Both pages have already loaded, so the counters see only reloads: one in the tab where the
    // button is pressed, none in the other.
    const cargas = { page: 0, otra: 0 }
    page.on('load', () => cargas.page++)
    otra.on('load', () => cargas.otra++)

    await sitio.publicarOtra()
    // Fires in this tab alone. The other tab gets no such event and must still show the notice.
    await page.evaluate(`window.dispatchEvent(new Event('focus'))`)
    await page.getByRole('button', { name: 'Recargar' }).click()
    await expect(page.locator('script[src*="otraVersion"]')).toBeAttached()
    await expect(bienvenida).toBeVisible()
    await expect(page.getByText('Nueva versión disponible')).toHaveCount(0)
    await expect(otra.getByText('Nueva versión disponible')).toBeVisible()
    expect(cargas).toEqual({ page: 1, otra: 0 })
  } finally {
    await sitio.cerrar()
  }
})
