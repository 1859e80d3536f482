/*
 * Checks the frame around the staff's screens: navigation, search, phone layout, loading sign,
 * branch switch and guided tour. Each test opens a restaurant of its own, and nearly all of them
 * hire somebody and sign that person in before touching the page. Where you are is read from
 * aria-current, the address or the focus, which are also what assistive technology and the
 * keyboard depend on. An accessibility scan runs in several of the states passed through.
 */
import AxeBuilder from '@axe-core/playwright'
import { expect, type Page, test } from '@playwright/test'
import { abrirRestaurante } from './apoyo/restaurante.ts'

const TELEFONO = { width: 390, height: 844 }

/**
 * Runs axe over the page as it stands at that moment, so the state to be judged has to be on
 * screen before the call. Only the two upper grades of impact count. The rule ids come back
 * instead of a number, so a failed comparison with an empty list names what is broken.
 */
async function faltasGraves(page: Page): Promise<string[]> {
  const { violations } = await new AxeBuilder({ page }).analyze()
  return violations.filter(({ impact }) => impact === 'serious' || impact === 'critical').map(({ id }) => id)
}

test('the search opens a screen by the keyboard alone', async ({ page }) => {
  const { contratar, entrar } = await abrirRestaurante()
  await entrar(page, (await contratar('admin', 'Ana López')).correo)
  const navegacion = page.getByRole('navigation', { name: 'Principal' })
  // Waiting for the marked link makes sure the frame is drawn before the shortcut is pressed.
  await expect(navegacion.getByRole('link', { name: 'Inicio' })).toHaveAttribute('aria-current', 'page')

  await page.keyboard.press('Control+k')
  await page.keyboard.press('Control+k')
  // The shortcut is a toggle: the second press has to close what the first one opened, and the
  // third opens it again for the search.
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.keyboard.press('Control+k')
  await page.getByPlaceholder('¿Qué necesitas?').fill('inven')
  expect(await faltasGraves(page)).toEqual([])
  await page.keyboard.press('Enter')

  await expect(page).toHaveURL(/\/pos\/inventario$/)
  const elegida = navegacion.getByRole('link', { name: 'Inventario' })
  await expect(elegida).toHaveAttribute('aria-current', 'page')
  await expect(elegida).toBeInViewport()
  // The keyboard goes on in the new screen, not at the top of the page, and whoever listens hears which one it is.
  await expect(page.getByRole('heading', { name: 'Inventario', level: 1 })).toBeFocused()
  await expect(page).toHaveTitle('Inventario | La Prueba')
})

test('the navigation stays where it is when a screen further down is chosen', async ({ page }) => {
  const { contratar, entrar } = await abrirRestaurante()
  await entrar(page, (await contratar('admin', 'Ana López')).correo)
  const navegacion = page.getByRole('navigation', { name: 'Principal' })
  await navegacion.getByRole('link', { name: 'Inversionistas' }).click()
  await expect(navegacion.getByRole('link', { name: 'Inversionistas' })).toHaveAttribute(
    'aria-current',
    'page',
  )
  // Inicio is the probe: had the list jumped or started anew at the chosen entry, this link would
  // have left the visible part.
  await expect(navegacion.getByRole('link', { name: 'Inicio' })).toBeInViewport()
})

test('on a phone any screen is two taps away', async ({ page }) => {
  const { contratar, entrar } = await abrirRestaurante()
  // The size is set before the sign-in, so the frame is laid out for a phone from its first
  // drawing.
  await page.setViewportSize(TELEFONO)
  await entrar(page, (await contratar('admin', 'Ana López')).correo)
  await expect(page.getByRole('main')).toBeVisible()
  expect(await faltasGraves(page)).toEqual([])
  const controles = page.getByRole('banner').locator('a, button')
  // All boxes are measured in one call and belong to the same layout. toJSON makes plain objects
  // of them, since a DOMRect keeps its values in getters that would not survive the trip out of
  // the page.
  const cajas = await controles.evaluateAll((todos) =>
    todos.map((uno) => uno.getBoundingClientRect().toJSON()),
  )
  for (const [i, caja] of cajas.entries()) {
    expect(caja.height).toBeGreaterThanOrEqual(44)
    // Neighbours may touch but not overlap: after a control that ends at 60, the next may begin at
    // 60 but not at 59. The first has no neighbour and is held against the screen's edge at 0.
    expect(caja.left).toBeGreaterThanOrEqual(cajas[i - 1]?.right ?? 0)
  }

  await page.getByRole('button', { name: 'Ana López' }).click()
  await page.getByRole('menuitem', { name: 'Cambiar a modo oscuro' }).click()
  await expect(page.locator('html')).toHaveClass(/dark/)

  await page.getByRole('button', { name: 'Abrir el menú' }).click()
  await page.getByRole('dialog').getByRole('link', { name: 'Inventario' }).click()
  await expect(page).toHaveURL(/\/pos\/inventario$/)
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a page that is slow to come says so', async ({ page }) => {
  const { sitio } = await abrirRestaurante()
  // The handler neither answers nor passes the request on, so it stays open for the rest of the
  // test.
  await page.route(/resolve_company/, () => {})
  // A public page brings the answer along, and the staff's sign-in waits for it no longer than a moment.
  await page.goto(`${sitio}/pos/caja`)
  // Being in the document is not enough, as an element may be there and still be transparent. The
  // check repeats until the opacity has reached 1.
  await expect(page.getByRole('status', { name: 'Cargando' }).locator('> *')).toHaveCSS('opacity', '1')
})

test('roles that work within the frame find their screen in its navigation', async ({ page }) => {
  const { sitio, contratar, entrar } = await abrirRestaurante()
  const puestos = {
    encargado: 'Panel Encargado',
    call_center: 'Pedidos',
    sin_rol: 'Mis checklists',
  } as const
  for (const [rol, pantalla] of Object.entries(puestos)) {
    // Object.entries gives its keys back as plain strings, so the role has to be narrowed again
    // for contratar.
    await entrar(page, (await contratar(rol as keyof typeof puestos, 'Luis Prado')).correo)
    const enlace = page.getByRole('navigation', { name: 'Principal' }).getByRole('link', { name: pantalla })
    await expect(enlace).toHaveAttribute('aria-current', 'page')
    await page.getByRole('button', { name: 'Luis Prado' }).click()
    await page.getByRole('menuitem', { name: 'Cerrar Sesión' }).click()
    // All roles share one page. The next sign-in must not begin before the sign-out has landed
    // here.
    await page.waitForURL(`${sitio}/pos`)
  }
})

test('another branch means a new screen', async ({ page }) => {
  const { backend, empresa, contratar, entrar } = await abrirRestaurante()
  await backend
    .from('branches')
    .insert({ company_id: empresa, name: 'Playa', slug: 'playa', display_order: 2 })
    .throwOnError()
  await entrar(page, (await contratar('admin', 'Ana López')).correo)

  const pantalla = page.getByRole('main')
  // A mark set by hand, unknown to the app, stands for anything left half done on the screen. It
  // stays as long as the same element is kept, so its absence later shows that main was built
  // anew.
  await pantalla.evaluate((elemento) => elemento.setAttribute('data-a-medias', ''))
  await page.getByRole('button', { name: 'Sucursal activa: Centro' }).click()
  await page.getByRole('menuitemradio', { name: 'Playa' }).click()
  await expect(page.getByRole('button', { name: 'Sucursal activa: Playa' })).toBeVisible()
  await expect(pantalla).not.toHaveAttribute('data-a-medias')
})

test('the tour leads through the panel by the keyboard alone', async ({ page }) => {
  const { contratar, entrar } = await abrirRestaurante()
  await entrar(page, (await contratar('admin', 'Ana López')).correo)
  const menu = page.getByRole('button', { name: 'Ana López' })
  await menu.click()
  await page.getByRole('menuitem', { name: 'Ver recorrido del panel' }).click()

  const tarjeta = page.getByRole('dialog')
  await expect(tarjeta).toHaveAccessibleName('¡Bienvenido a tu panel!')
  // Eight presses lead from the first card to the ninth.
  for (let paso = 1; paso < 9; paso++) await page.keyboard.press('Enter')
  await expect(tarjeta).toHaveAccessibleName('Configuración')
  // The entry stands in a group that was folded.
  await expect(page.locator('nav li a[href="/pos/configuracion"]')).toBeInViewport()
  expect(await faltasGraves(page)).toEqual([])

  await tarjeta.getByRole('button', { name: 'Atrás' }).press('Enter')
  await expect(tarjeta).toHaveAccessibleName('Colaboradores')
  await page.keyboard.press('Escape')
  await expect(tarjeta).toHaveCount(0)
  // Closing hands the focus back to the button the tour was started from, so a keyboard user does
  // not lose the place.
  await expect(menu).toBeFocused()
})
