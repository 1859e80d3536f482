import { expect, test } from '@playwright/test'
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
