/*
 * Drives the manuals screen in a browser whose traffic goes through a line the test can spoil at
 * will, while the stored articles are read straight from the backend. The line has to stand before
 * the sign-in, because the page is opened at the address it hands out. One article then goes
 * through its whole life in order: failed saves, a good save, an edit, a clash with a foreign
 * change, and its end together with its category. Each step builds on the rows and the open page
 * that the step before left behind.
 */
import { expect, test } from '@playwright/test'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test('a procedure is written over a bad line, read, and deleted with its category', async ({ page }) => {
  const linea = await abrirLinea()
  const { backend, empresa, contratar, entrar, ...restaurante } = await abrirRestaurante()
  const sitio = linea.hacia(restaurante.sitio)
  // Reads every article of this company, so a duplicate shows up as a second row and a deleted
  // article as an empty list.
  const guardados = async () =>
    (
      await backend
        .from('kb_articles')
        .select('title, content, is_published, display_order')
        .eq('company_id', empresa)
        .throwOnError()
    ).data
  await entrar(page, (await contratar('admin', 'Ana')).correo, sitio)
  await page.goto(`${sitio}/pos/manuales`)

  await page.getByRole('button', { name: 'Nueva categoría' }).click()
  await page.getByLabel('Nombre').fill('Cocina')
  await page.getByRole('button', { name: 'Guardar' }).click()
  await expect(page.getByText('Categoría creada')).toBeVisible()

  await page.getByRole('button', { name: /^Cocina/ }).click()
  await page.getByRole('button', { name: 'Crear primer artículo' }).click()
  const dialogo = page.getByRole('dialog', { name: 'Nuevo artículo' })
  await dialogo.getByLabel('Título').fill('Salsas')
  // The sample holds a heading, a list, raw markup and 2,800 characters of filler that end in a
  // space, so a save that shortens or trims the text fails the comparison further down.
  const texto = `# Verde\n- Tomatillo\n<b>Sin</b> prisa\n${'Muele. '.repeat(400)}`
  await dialogo.getByLabel('Contenido').fill(texto)
  await dialogo.getByRole('button', { name: 'Publicado' }).click()

  // Nothing arrives at first, then the answer gets lost: the text stays, and the article is there once.
  for (const trato of ['rechaza', 'pierdeRespuesta'] as const) {
    linea.poner(trato, /kb_articles/)
    await dialogo.getByRole('button', { name: 'Guardar' }).click()
    // The button being usable again marks the end of the attempt, so the next treatment does not
    // meet a save still on its way.
    await expect(dialogo.getByRole('button', { name: 'Guardar' })).toBeEnabled()
    // On the second pass the notice of the first may still be showing, hence the first match.
    await expect(page.getByText('Error al guardar el artículo').first()).toBeVisible()
    await expect(dialogo.getByLabel('Contenido')).toHaveValue(texto)
  }
  linea.poner('pasa')
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Seguir aquí' }).click()
  await dialogo.getByRole('button', { name: 'Guardar' }).click()
  await expect(page.getByText('Artículo creado')).toBeVisible()
  // After the lost answer the row may already exist. This third save must still end in exactly one
  // article, unpublished because the click on Publicado switched that off.
  expect(await guardados()).toEqual([
    { title: 'Salsas', content: texto, is_published: false, display_order: 0 },
  ])

  await page.getByRole('button', { name: /^Salsas Borrador/ }).click()
  // The title holds level 1 on the page, so a single # in the text comes out as level 2.
  await expect(page.getByRole('heading', { name: 'Verde', level: 2 })).toBeVisible()
  await expect(page.getByText('<b>Sin</b> prisa')).toBeVisible()
  await page.getByRole('button', { name: 'Editar' }).click()
  await page.getByLabel('Título').fill('Salsas de la casa')
  await page.getByRole('button', { name: 'Guardar' }).click()
  await expect(page.getByRole('heading', { name: 'Salsas de la casa', level: 1 })).toBeVisible()

  // Somebody else has written on meanwhile.
  await page.getByRole('button', { name: 'Editar' }).click()
  await page.getByLabel('Contenido').fill('Mío')
  const suyo = { content: 'Suyo' }
  // The company has just this one article, so filtering by company hits it alone. The editor
  // opened before this write and is now out of date.
  await backend.from('kb_articles').update(suyo).eq('company_id', empresa).throwOnError()
  await page.getByRole('button', { name: 'Guardar' }).click()
  await expect(page.getByText('Alguien más cambió este artículo')).toBeVisible()
  expect(await guardados()).toMatchObject([suyo])
  await page.keyboard.press('Escape')
  await page.getByRole('button', { name: 'Salir' }).click()

  await page.getByRole('button', { name: 'Volver' }).click()
  await page.getByRole('button', { name: 'Eliminar Cocina' }).click()
  await page.getByRole('button', { name: 'Eliminar', exact: true }).click()
  await expect(page.getByText('No hay categorías aún')).toBeVisible()
  await expect(page.getByRole('button', { name: /^Todos/ })).toHaveText('Todos0')
  expect(await guardados()).toEqual([])
  await linea.cerrar()
})
