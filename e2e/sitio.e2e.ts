/*
 * These tests walk through a restaurant's public site as a visitor on a phone, and once in a large
 * window. Each one opens a restaurant, writes its content or menu through the backend and then
 * loads the page. Several hold back the scripts with a promise that a route handler awaits: the
 * test acts on what the server has drawn, lets the scripts through and checks that nothing it did
 * was lost. The first also reads back the visit events that the site has stored.
 */
import AxeBuilder from '@axe-core/playwright'
import { expect, test } from '@playwright/test'
import { abrirRestaurante } from './apoyo/restaurante.ts'

// Robots are not counted as visitors, and a browser that a test drives says that it is one.
test.use({
  userAgent: 'Mozilla/5.0 (Linux; Android 15) Chrome/140.0 Mobile',
  viewport: { width: 390, height: 844 },
})
// An init script runs before the page's own scripts on each navigation, so the code that counts
// visits already finds the changed value.
test.beforeEach(({ page }) =>
  page.addInitScript(() => Object.defineProperty(navigator, 'webdriver', { get: () => false })),
)

test('a visitor puts a dish that can be ordered now into the cart, and is counted', async ({ page }) => {
  const { backend, sitio, empresa, sucursal } = await abrirRestaurante()
  const { data: categorias } = await backend
    .from('categories')
    .insert(['Tacos', 'Postres'].map((name, display_order) => ({ company_id: empresa, name, display_order })))
    .select('id, name')
    .throwOnError()
  // mas is spread last, so a dish can override the defaults that make it orderable.
  const platillo = (name: string, categoria: string, mas: object = {}) => ({
    company_id: empresa,
    category_id: categorias.find((una) => una.name === categoria)?.id ?? '',
    name,
    price: 50,
    no_disponible_en: [],
    available: true,
    ...mas,
  })
  // Of the three under Tacos, Pastor is switched off for this branch and Suadero altogether, which
  // leaves Gringa as the one that can be ordered.
  const { data: platillos } = await backend
    .from('products')
    .insert([
      platillo('Gringa', 'Tacos'),
      platillo('Pastor', 'Tacos', { no_disponible_en: [sucursal] }),
      platillo('Suadero', 'Tacos', { available: false }),
      platillo('Flan', 'Postres'),
    ])
    .select('id, name')
    .throwOnError()
  const proteina = {
    company_id: empresa,
    product_id: platillos.find(({ name }) => name === 'Gringa')?.id ?? '',
  }
  // The menu has to say "desde $90.00": the lowest price among the active proteins, neither the 50
  // of the dish itself nor the 10 of the inactive Tofu.
  await backend
    .from('product_proteins')
    .insert([
      { ...proteina, name: 'Pollo', price: 90, is_active: true },
      { ...proteina, name: 'Res', price: 120, is_active: true },
      { ...proteina, name: 'Tofu', price: 10, is_active: false },
    ])
    .throwOnError()
  const secciones = [
    { tipo: 'hero', datos: { titulo: 'Aquí se cena' } },
    { tipo: 'menu_preview', datos: { titulo: 'La carta' } },
  ]
  await backend
    .from('company_content')
    .upsert({ company_id: empresa, content: { sitio: { tema: { id: 'casual', modo: 'claro' }, secciones } } })
    .throwOnError()

  await page.goto(`${sitio}/?utm_source=volante`)
  await expect(page.getByRole('heading', { name: 'Aquí se cena' })).toBeVisible()
  // What the server has drawn shows the dishes too, and hears no tap yet.
  await expect(page.locator('#primera-vista')).toHaveCount(0)
  const carta = page.locator('[data-sitio-tipo="menu_preview"] li')
  // A list of one pattern also demands that there is exactly one item, so this proves that Pastor
  // and Suadero are missing.
  await expect(carta).toHaveText([/Gringa.*desde \$90\.00/])
  await page.getByRole('tab', { name: 'Postres' }).click()
  await expect(carta).toHaveText([/Flan.*\$50\.00/])
  const { violations } = await new AxeBuilder({ page }).analyze()
  expect(violations.filter(({ impact }) => impact === 'serious' || impact === 'critical')).toEqual([])

  await page.getByRole('button', { name: 'Menú', exact: true }).click()
  await page.getByRole('button', { name: 'Ver Gringa' }).click()
  await expect(page.getByRole('button', { name: 'Elige una proteína' })).toBeDisabled()
  await page.getByLabel('Pollo').check()
  await page.getByRole('button', { name: 'Agregar · $90.00' }).click()
  const carrito = page.getByRole('dialog', { name: 'Tu pedido' })
  await expect(carrito.getByRole('article')).toHaveText(/Gringa \(Pollo\).*\$90\.00/)
  // The events may reach the table after the cart has opened, so the query and the comparison are
  // repeated together until they hold.
  await expect(async () => {
    const { data: visitas } = await backend
      .from('site_events')
      .select('event, path, utm_source, device')
      .eq('company_id', empresa)
      .order('created_at')
    const visita = { utm_source: 'volante', device: 'movil' }
    const path = expect.stringMatching(/^\/producto\//)
    expect(visitas).toEqual([
      { ...visita, event: 'page_view', path: '/' },
      { ...visita, event: 'page_view', path: '/menu' },
      { ...visita, event: 'page_view', path },
      { ...visita, event: 'view_item', path },
      { ...visita, event: 'add_to_cart', path },
    ])
  }).toPass()

  // On a slow line a dish can be read long before it works. What is chosen, typed and pressed then counts all the same.
  const llegan = [Promise.withResolvers<void>(), Promise.withResolvers<void>()] as const
  // Says which of the two promises a script request waits for, and is read when the request is
  // made. It has to become 1 before the second goto, or those scripts would pass through the first
  // promise, which is already resolved.
  let visita = 0
  await page.route('**/*.js', async (ruta) => {
    await llegan[visita as 0 | 1].promise
    await ruta.continue()
  })
  // With the scripts held back the load event would not come, so goto may wait no further than the
  // first bytes of the answer.
  await page.goto(`${sitio}/producto/${proteina.product_id}`, { waitUntil: 'commit' })
  await page.getByLabel('Res').check()
  llegan[0].resolve()
  await expect(page.getByRole('button', { name: 'Agregar · $120.00' })).toBeEnabled()
  visita = 1
  const flan = platillos.find(({ name }) => name === 'Flan')?.id
  await page.goto(`${sitio}/producto/${flan}`, { waitUntil: 'commit' })
  await page.getByLabel('Nota para la cocina').fill('Sin nueces')
  // Pressed while the scripts are still held: the dish and its note may reach the cart only after
  // the next line lets them go.
  await page.getByRole('button', { name: 'Agregar · $50.00' }).click()
  llegan[1].resolve()
  await expect(carrito.getByRole('article', { name: 'Flan' })).toContainText('Sin nueces')
  await expect(page).toHaveURL(`${sitio}/producto/${flan}`)
})

test("a visitor does not wait in the staff's dark", async ({ page }) => {
  const { backend, sitio, empresa } = await abrirRestaurante()
  const secciones = [{ id: 'h', tipo: 'hero', datos: { titulo: 'Aquí se cena' } }]
  await backend
    .from('company_content')
    .upsert({ company_id: empresa, content: { sitio: { tema: { id: 'casual', modo: 'claro' }, secciones } } })
    .throwOnError()
  await page.addInitScript(() => localStorage.setItem('tavrix-theme', 'dark'))
  // The handler neither answers nor continues the request, so the page stays in the state in which
  // the restaurant is not yet known.
  await page.route('**/rpc/resolve_company', () => {})
  await page.goto(sitio)
  const raiz = page.locator('html')
  // The class from the stored staff theme is there, and still the colour scheme that takes effect
  // has to be the light one of the site.
  await expect(raiz).toHaveClass('dark')
  await expect(raiz).toHaveCSS('color-scheme', 'light')
})

test('a phone can use the home before any script has arrived, and it stays as it is when they have', async ({
  page,
  browser,
}) => {
  const { backend, sitio, empresa } = await abrirRestaurante()
  const secciones = [{ id: 'h', tipo: 'hero', datos: { titulo: 'Aquí se cena' } }]
  await backend
    .from('company_content')
    .upsert({
      company_id: empresa,
      content: { sitio: { tema: { id: 'urbano', modo: 'oscuro' }, secciones } },
    })
    .throwOnError()

  // Without motion: measured while it rises into place, the heading would stand elsewhere.
  const viewport = { width: 390, height: 844 }
  const sinGuiones = await browser.newContext({
    javaScriptEnabled: false,
    reducedMotion: 'reduce',
    viewport,
  })
  const quieta = await sinGuiones.newPage()
  await quieta.goto(sitio)
  await expect(quieta.getByRole('heading', { level: 1 })).toHaveText('Aquí se cena')
  // The place of the heading as the server draws it, kept to compare with its place once the app
  // has taken over.
  const antes = await quieta.getByRole('heading', { level: 1 }).boundingBox()
  await quieta.getByRole('button', { name: 'Menú', exact: true }).click()
  await expect(quieta.getByRole('heading', { name: 'Menú en preparación' })).toBeVisible()
  await sinGuiones.close()

  await page.setViewportSize(viewport)
  const llegar = Promise.withResolvers<void>()
  // Holds back one script alone; the others arrive, and the tap on the cart has to be remembered
  // until this one comes.
  await page.route('**/assets/montarApp-*.js', (ruta) => llegar.promise.then(() => ruta.continue()))
  await page.goto(sitio, { waitUntil: 'commit' })
  await page.getByRole('button', { name: 'Carrito' }).click()
  await expect(page.getByText('Abriendo tu pedido…')).toBeVisible()
  llegar.resolve()
  await page.getByRole('dialog', { name: 'Tu pedido' }).getByRole('button', { name: 'Cerrar' }).click()
  await expect(page).toHaveURL(`${sitio}/`)
  // The server's drawing must be gone first, or the next line would measure the old heading and
  // not the app's.
  await expect(page.locator('#primera-vista')).toHaveCount(0)
  expect(await page.getByRole('heading', { level: 1 }).boundingBox()).toEqual(antes)
})

test('the menu leads to a part before any script has arrived, and names it in a large window', async ({
  page,
}) => {
  const { backend, sitio, empresa: company_id } = await abrirRestaurante()
  const { data: categorias } = await backend
    .from('categories')
    .insert(['Tacos', 'Postres'].map((name, display_order) => ({ company_id, name, display_order })))
    .select('id')
    .throwOnError()
  await backend
    .from('products')
    .insert(categorias.map(({ id: category_id }) => ({ company_id, category_id, name: 'Flan', price: 50 })))
    .throwOnError()
  await page.setViewportSize({ width: 1280, height: 800 })
  const llegan = Promise.withResolvers<void>()
  await page.route('**/*.js', async (ruta) => {
    await llegan.promise
    await ruta.continue()
  })
  await page.goto(`${sitio}/menu`, { waitUntil: 'commit' })
  const partes = page.getByRole('navigation', { name: 'Categorías del menú' })
  await partes.getByRole('link', { name: 'Postres' }).click()
  llegan.resolve()
  // The keyboard and the screen reader go on there.
  await expect(page.getByRole('heading', { name: 'Postres' })).toBeFocused()

  // With parts at least a window high, the last one can be scrolled up to the top, so the click
  // below has a distance to travel.
  await page.addStyleTag({ content: '[id^=cat-] { min-height: 100vh }' })
  await page.evaluate('scrollTo(0, document.body.scrollHeight)')
  await expect(partes.locator('[aria-current]')).toHaveText('Postres')
  // Listening starts before the click, because the scroll could end unheard otherwise. If the
  // click moved nothing, no scrollend would come and the test would run into its time limit.
  const llega = page.evaluate('new Promise((listo) => addEventListener("scrollend", () => listo()))')
  await partes.getByRole('link', { name: 'Postres' }).click()
  await llega
  await expect(partes.locator('[aria-current]')).toHaveText('Postres')
})
