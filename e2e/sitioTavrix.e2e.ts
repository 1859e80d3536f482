/*
 * Checks the platform's own pages as a reader meets them: first without their scripts, then with
 * them, and at last as plain HTML. The first test holds the scripts back until soltar is called,
 * and gathers errors from before the first load up to the visit to Funciones.
 */
import AxeBuilder from '@axe-core/playwright'
import { expect, test } from '@playwright/test'

const sitio = `http://localhost:${process.env.PUERTO_DE_RECORRIDOS}`

/** Bytes of script that the page has loaded, as they came over the line. */
function pesoDelCodigo(): number {
  // Runs inside the browser through page.evaluate, so it can use nothing from this module.
  // encodedBodySize is the size before decompression, without headers.
  return performance
    .getEntriesByType('resource')
    .filter(({ name }) => name.endsWith('.js'))
    .reduce((suma, archivo) => suma + Number(archivo.toJSON().encodedBodySize), 0)
}

test('the platform’s page can be read before its code is there, which takes it over as it stands', async ({
  page,
}) => {
  await page.setViewportSize({ width: 390, height: 844 })
  // Blocks that are just fading in have no contrast yet.
  await page.emulateMedia({ reducedMotion: 'reduce' })
  const errores: string[] = []
  page.on('pageerror', ({ message }) => errores.push(message))
  page.on('console', (mensaje) => {
    if (mensaje.type() === 'error') errores.push(mensaje.text())
  })
  // A promise runs its function at once, so soltar is already the real resolver before the route
  // is set.
  let soltar = () => {}
  const linea = new Promise<void>((resolver) => {
    soltar = resolver
  })
  await page.route('**/*.js', async (ruta) => {
    await linea
    await ruta.continue()
  })

  await page.goto(sitio, { waitUntil: 'commit' })
  const titular = page.getByRole('heading', { level: 1 })
  await expect(titular).toHaveText(
    'Punto de venta para restaurantes: Cobra, cocina, vende en línea sin comisiones',
  )
  await expect(page).toHaveTitle('Sistema y punto de venta para restaurantes en México | Tavrix')
  await page.getByText('¿Funciona sin internet?').click()
  await expect(page.getByText('Sí, la caja sigue cobrando.')).toBeVisible()
  // A handle stays with this very node, where a locator would find its replacement. It shows later
  // whether the code kept the heading or drew it anew.
  const dibujado = await titular.elementHandle()
  soltar()

  const crecer = page.getByRole('tab', { name: 'Crecer' })
  // A click before the code is ready does nothing, so it is repeated; the short timeout keeps each
  // round brief.
  await expect(async () => {
    await crecer.click()
    await expect(crecer).toHaveAttribute('aria-selected', 'true', { timeout: 500 })
  }).toPass()
  await expect(page.getByRole('tabpanel').getByRole('link')).toHaveCount(2)
  // Measured before going on to other pages, whose scripts would count too.
  expect(await page.evaluate(pesoDelCodigo)).toBeLessThan(100 * 1024)
  expect(await dibujado?.evaluate((elemento) => elemento.isConnected)).toBe(true)
  const abrir = page.getByRole('button', { name: 'Abrir menú' })
  await abrir.click()
  const { violations } = await new AxeBuilder({ page }).analyze()
  expect(violations.map(({ id }) => id)).toEqual([])

  await page.getByRole('navigation', { name: 'Menú' }).getByRole('link', { name: 'Funciones' }).click()
  await expect(titular).toHaveText('Todo lo que hace Tavrix por tu restaurante')
  await expect(abrir).toBeVisible()
  await expect(page.locator('link[rel=canonical]')).toHaveAttribute('href', `${sitio}/funciones`)
  expect(errores).toEqual([])
  await abrir.click()
  await page.getByRole('link', { name: 'Entrar', exact: true }).click()
  await expect(page.getByLabel('Correo electrónico')).toBeVisible()
})

test('a page names itself in what the server sends, for those who run no code', async ({ request }) => {
  for (const [ruta, titulo] of [
    ['/funciones', 'Funciones del software para restaurantes'],
    ['/terminos', 'Términos del servicio'],
  ]) {
    // No closing tag is expected, so the title may go on after these words.
    expect(await (await request.get(sitio + ruta)).text()).toContain(`<title>${titulo}`)
  }
})
