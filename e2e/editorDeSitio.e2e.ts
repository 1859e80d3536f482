import { expect, type Page, test } from '@playwright/test'
import sharp from 'sharp'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test('an owner publishes a first page, and it stays published', async ({ page }) => {
  const restaurante = await abrirRestaurante()
  const { correo } = await restaurante.contratar('admin', 'Ana')
  await restaurante.entrar(page, correo)
  const publicaciones: string[] = []
  page.on('request', (pedido) => {
    if (pedido.url().endsWith('/rpc/sitio_editor_publicar')) publicaciones.push(pedido.url())
  })
  const boton = (name: string) => page.getByRole('button', { name, exact: true })
  const vista = page.frameLocator('iframe[title="Vista previa de tu sitio"]')
  const titulo = page.getByRole('textbox', { name: 'Título', exact: true })

  await page.goto(`${restaurante.sitio}/pos/sitio-web`)
  await boton('Abrir el editor').click()
  await vista.getByRole('heading', { name: 'La Prueba', level: 1 }).click()
  await boton('Volver al estilo general').press('Enter')
  // By key the way to a section's fields is as short as by a touch.
  await page.getByRole('button', { name: /^Portada/ }).press('Enter')
  await expect(page.getByRole('tabpanel', { name: 'Contenido' }).getByRole('textbox').first()).toBeFocused()
  await titulo.fill('')
  await boton('Publicar').click()
  await boton('Portada: falta el título.').click()
  expect(publicaciones).toEqual([])

  await titulo.fill('Tacos de barrio')
  await expect(vista.getByRole('heading', { name: 'Tacos de barrio', level: 1 })).toBeVisible()
  await boton('Publicar').click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Publicar' }).click()
  await expect(page.getByText('¡Listo! Tu sitio ya está publicado.')).toBeVisible()
  await expect(boton('Publicado')).toBeDisabled()
  await expect(page.getByText('Todo publicado')).toBeVisible()

  // After a touch in the page its own document hears the keys.
  await vista.getByRole('heading', { name: 'Tacos de barrio', level: 1 }).click()
  await page.keyboard.press('Control+z')
  await expect(boton('Publicar')).toBeEnabled()
  await page.keyboard.press('Control+Shift+Z')
  await expect(page.getByText('Todo publicado')).toBeVisible()

  await page.reload()
  await expect(boton('Publicado')).toBeDisabled()
  await boton('Cerrar').click()
  await page.goto(restaurante.sitio)
  await expect(page.getByRole('heading', { name: 'Tacos de barrio', level: 1 })).toBeVisible()
})

test('what two tabs could not save without a line is all there afterwards', async ({ page, context }) => {
  const restaurante = await abrirRestaurante()
  await restaurante.entrar(page, (await restaurante.contratar('admin', 'Ana')).correo)
  const enVista = (tab: Page, name: string) =>
    tab.frameLocator('iframe[title="Vista previa de tu sitio"]').getByRole('heading', { name, level: 1 })
  const tabs = [page, await context.newPage()]
  for (const tab of tabs) {
    await tab.goto(`${restaurante.sitio}/pos/sitio-web?editor=1`)
    await enVista(tab, 'La Prueba').click()
  }
  await context.route('**/rpc/sitio_editor_*', (pedido) => pedido.abort())
  for (const [i, tab] of tabs.entries()) {
    await tab.getByRole('textbox', { name: 'Título', exact: true }).fill(`Pestaña ${i}`)
    await tab.getByRole('button', { name: 'Cerrar', exact: true }).click()
    await expect(tab.getByRole('button', { name: 'Abrir el editor' })).toBeVisible()
  }
  const despues = await context.newPage()
  for (const tab of tabs) await tab.close()
  await context.unroute('**/rpc/sitio_editor_*')

  await despues.goto(`${restaurante.sitio}/pos/sitio-web?editor=1`)
  await expect(despues.getByText('Otra pestaña se cerró sin guardar')).toBeVisible()
  const abierta = (await enVista(despues, 'Pestaña').textContent()) ?? ''
  await despues.getByRole('button', { name: 'Más opciones' }).click()
  await despues.getByRole('menuitem', { name: 'Historial de versiones' }).click()
  await despues.getByRole('button', { name: 'Restaurar' }).click()
  await expect(enVista(despues, abierta.endsWith('0') ? 'Pestaña 1' : 'Pestaña 0')).toBeVisible()
})

/** A photo of 4000 by 3000 as a phone writes it that was held upright: lying, with a mark. Its upper half is red. */
async function fotoDeCelular(): Promise<Buffer> {
  const noise = { type: 'gaussian', mean: 128, sigma: 12 } as const
  const rojo = { width: 2000, height: 3000, channels: 3, background: '#c02020' } as const
  return sharp({ create: { width: 4000, height: 3000, channels: 3, background: '#808080', noise } })
    .composite([{ input: { create: rojo }, left: 0, top: 0 }])
    .withMetadata({ orientation: 6 })
    .jpeg({ quality: 95 })
    .toBuffer()
}

test('a photo that arrives while somebody types changes nothing but itself', async ({ page }) => {
  const restaurante = await abrirRestaurante()
  const { correo } = await restaurante.contratar('admin', 'Ana')
  await restaurante.entrar(page, correo)
  const titulo = page.getByRole('textbox', { name: 'Título', exact: true })
  const vista = page.frameLocator('iframe[title="Vista previa de tu sitio"]')
  await page.goto(`${restaurante.sitio}/pos/sitio-web?editor=1`)
  await vista.getByRole('heading', { name: 'La Prueba', level: 1 }).click()

  const escrito = Promise.withResolvers<void>()
  await page.route('**/storage/v1/object/company-assets/**', async (pedido) => {
    await escrito.promise
    await pedido.continue()
  })
  await page.locator('input[type=file][aria-label="Foto de la portada"]').setInputFiles({
    name: 'IMG_0001.JPG',
    mimeType: 'image/jpeg',
    buffer: await fotoDeCelular(),
  })
  await expect(page.getByText('Optimizando…')).toBeVisible()
  await titulo.fill('Tacos de barrio')
  escrito.resolve()
  await expect(page.getByText('Foto optimizada y lista.')).toBeVisible()
  await expect(titulo).toHaveValue('Tacos de barrio')
  await expect(vista.getByRole('heading', { name: 'Tacos de barrio', level: 1 })).toBeVisible()

  const guardadas = restaurante.backend.storage.from('company-assets')
  const carpeta = `${restaurante.empresa}/branding`
  const { data: archivos } = await guardadas.list(carpeta)
  expect(archivos?.map(({ name }) => name.split('-').at(-1)).sort()).toEqual([
    '1280.webp',
    '2400.webp',
    '640.webp',
  ])
  for (const { name, metadata } of archivos ?? []) {
    expect(metadata?.size).toBeLessThanOrEqual(2 * 1024 ** 2)
    const { data } = await guardadas.download(`${carpeta}/${name}`)
    const foto = sharp(await data?.arrayBuffer())
    const { width = 0, height = 0 } = await foto.metadata()
    expect(height / width).toBeCloseTo(4 / 3, 2)
    const arriba = await foto.extract({ left: 0, top: 0, width, height: Math.floor(height / 3) }).stats()
    expect(arriba.dominant.r).toBeGreaterThan(2 * arriba.dominant.g)
  }

  await expect(page.getByText('Borrador guardado · sin publicar')).toBeVisible()
  await page.reload()
  await expect(vista.getByRole('heading', { name: 'Tacos de barrio', level: 1 })).toBeVisible()
  await expect(vista.locator('img[src*="/branding/sitio-"]').first()).toBeVisible()
})
