/*
 * Plays through the help guide of the public menu on a phone-sized screen, with a real dish in a
 * real cart. The company starts with one category and one product, the dish goes into the cart,
 * and the guide is then followed from its first step to its last. At each step the test checks
 * both the title in view and the page that the guide has led to.
 */
import { expect, test } from '@playwright/test'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test.use({ viewport: { width: 390, height: 844 } })

test('a guide shows on a phone how to order, from the menu to the last step before paying', async ({
  page,
}) => {
  const { backend, sitio, empresa } = await abrirRestaurante()
  const { data: categoria } = await backend
    .from('categories')
    .insert({ company_id: empresa, name: 'Tacos' })
    .select('id')
    .single()
    .throwOnError()
  await backend
    .from('products')
    .insert({ company_id: empresa, category_id: categoria.id, name: 'Gringa', price: 50, available: true })
    .throwOnError()
  await page.goto(`${sitio}/menu`)
  // Before the scripts have come, what is pressed there leads on, and puts nothing into the cart.
  await expect(page.locator('#primera-vista')).toHaveCount(0)
  await page.getByRole('button', { name: 'Ver Gringa' }).click()
  await page.getByRole('button', { name: 'Agregar · $50.00' }).click()
  await page.getByRole('dialog', { name: 'Tu pedido' }).getByRole('button', { name: 'Cerrar' }).click()

  await page.getByRole('button', { name: '¿Necesitas ayuda? Ver guía' }).click()
  await page.getByRole('button', { name: 'Cómo ordenar' }).click()
  // The order is part of the test: each title is paired with a piece of the path it must appear
  // on. Product pages are matched by their prefix, since the rest of the path varies.
  const pasos = [
    ['Explora el menú', '/menu'],
    ['Toca un platillo', '/menu'],
    ['Regresa cuando quieras', '/producto/'],
    ['Nota para la cocina', '/producto/'],
    ['A tu pedido', '/producto/'],
    ['Tu carrito', '/producto/'],
    ['¿Cómo lo quieres?', '/checkout'],
    ['Casi listo', '/checkout'],
  ] as const
  for (const [titulo, ruta] of pasos) {
    const paso = page.getByRole('dialog', { name: titulo })
    // The whole heading must be in view, not just a part of it. This wait also comes first because
    // the address below is read once, without retrying.
    await expect(paso.getByRole('heading', { name: titulo })).toBeInViewport({ ratio: 1 })
    expect(new URL(page.url()).pathname).toContain(ruta)
    await paso.getByRole('button', { name: 'Siguiente' }).click()
  }
  await page
    .getByRole('dialog', { name: '¡Listo para pedir!' })
    .getByRole('button', { name: 'Terminar' })
    .click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})
