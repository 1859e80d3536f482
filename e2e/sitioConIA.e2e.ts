/*
 * An admin has a site made from a logo and photos of a menu, while a route handler in front of the
 * sitio-ia function makes chosen stages fail. The test follows the screen through a retry, a
 * refusal, a reload and a second try, then adds the dishes to the menu, publishes and reads the
 * products back. The handler decides by two variables of the test, so their values at the time of
 * a request matter.
 */
import { expect, test } from '@playwright/test'
import sharp from 'sharp'
import { abrirRestaurante } from './apoyo/restaurante.ts'

const imagen = (dibujo: string) =>
  sharp(
    Buffer.from(
      `<svg xmlns="http://www.w3.org/2000/svg" width="900" height="300"><rect width="900" height="300" fill="#fff"/>${dibujo}</svg>`,
    ),
  )
    .png()
    .toBuffer()
const platillo = (renglon: string) =>
  imagen(`<text x="40" y="160" font-size="48" font-family="sans-serif">${renglon}</text>`)

test('a site makes itself through a refused stage, a failed one and a reload', async ({ page }) => {
  const { contratar, entrar, empresa, sitio, backend } = await abrirRestaurante()
  await entrar(page, (await contratar('admin', 'Ana')).correo)

  // Counts down only for part 1 of the menu, since && stops before it otherwise. The first such
  // request finds 1 and gets a 503; the next finds 0 and goes through.
  let fallasDeMenu = 1
  // While this is false the redactar stage is answered with a 422, whose text the screen has to
  // show.
  let escribe = false
  await page.route('**/functions/v1/sitio-ia', async (ruta) => {
    const { etapa, parte } = ruta.request().postDataJSON()
    if (etapa === 'menu' && parte === 1 && fallasDeMenu-- > 0) return ruta.fulfill({ status: 503, body: '' })
    if (etapa !== 'redactar' || escribe) return ruta.continue()
    return ruta.fulfill({ status: 422, json: { error: 'Hoy no hay quien escriba.' } })
  })

  await page.goto(`${sitio}/pos/sitio-web?tab=ia`)
  await page.getByRole('button', { name: 'Empezar' }).click()
  await page.getByLabel('Agregar a Logo').setInputFiles({
    name: 'logo.png',
    mimeType: 'image/png',
    buffer: await imagen('<rect x="200" y="50" width="500" height="200" fill="#0f766e"/>'),
  })
  // These are promises of files, awaited both for the upload below and for the later one; a
  // settled promise gives its file again without drawing it twice.
  const carta = ['Suadero $ 32', 'Campechano $ 34', 'Gringa $ 68', 'Horchata $ 30'].map(
    async (renglon, i) => ({
      name: `carta-${i}.png`,
      mimeType: 'image/png',
      buffer: await platillo(renglon),
    }),
  )
  await page.getByLabel('Agregar a Menú').setInputFiles(await Promise.all(carta))
  // One logo and four photos of the menu.
  await expect(page.getByText('5 archivos listos.')).toBeVisible()
  await page.getByRole('button', { name: 'Continuar' }).click()
  await page.getByLabel('¿Qué tipo de cocina tienes?').fill('Tacos')
  await page.getByRole('button', { name: 'Continuar' }).click()
  await page.getByRole('button', { name: 'Generar mi sitio' }).click()

  await expect(page.getByText('Leyendo tu menú… 1/2')).toBeVisible()
  await expect(page.getByText('Leyendo tu menú 2/2')).toBeVisible()
  await expect(page.getByText('Hoy no hay quien escriba.')).toBeVisible()
  // The failed run has to be found again after a reload, with its clock between 0:15 and 0:59.
  await page.reload()
  await expect(page.getByText('No pudimos escribir tu sitio')).toBeVisible()
  // It has run for longer than the wait before the second try of the menu.
  await expect(page.getByText(/^0:(1[5-9]|[2-5]\d)$/)).toBeVisible()

  // Must be set before the retry is pressed, or the stage would be refused again.
  escribe = true
  await page.getByRole('button', { name: 'Reintentar lo que falló' }).click()
  await expect(page.getByText('¡Tu sitio está listo para revisar!')).toBeVisible()
  await expect(page.frameLocator('iframe').getByRole('heading', { level: 1 })).toBeVisible()

  await page.getByRole('button', { name: 'Tu menú' }).click()
  await page.getByRole('button', { name: 'Agregar al menú' }).click()
  await expect(page.getByText('4 platillos agregados a tu menú')).toBeVisible()
  await page.getByRole('button', { name: 'Publicar' }).click()
  await expect(page.getByText('¡Tu sitio ya está publicado!')).toBeVisible()
  const { data } = await backend
    .from('products')
    .select('name, price')
    .eq('company_id', empresa)
    .order('price')
  // The four lines drawn on the photos, in order of price: names and amounts must have been read
  // exactly.
  expect(data).toEqual([
    { name: 'Horchata', price: 30 },
    { name: 'Suadero', price: 32 },
    { name: 'Campechano', price: 34 },
    { name: 'Gringa', price: 68 },
  ])

  // A tap on the wrong button costs neither the proposal nor another one of the month's.
  await page.getByRole('button', { name: 'Crear uno nuevo' }).click()
  await page.getByLabel('Agregar a Menú').setInputFiles(await Promise.all(carta.slice(0, 1)))
  await expect(page.getByText('1 archivo listo.')).toBeVisible()
  await page.reload()
  await page.getByRole('button', { name: 'Volver a ella' }).click()
  await expect(page.getByText('Tu sitio con IA está publicado')).toBeVisible()
  // Nor does the look back cost what was uploaded for the new one.
  await page.getByRole('button', { name: 'Crear uno nuevo' }).click()
  await expect(page.getByText('1 archivo listo.')).toBeVisible()
})
