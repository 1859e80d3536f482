import { expect, test } from '@playwright/test'
import { conBotonAtras } from './apoyo/botonAtras.ts'
import { abrirConMenu } from './apoyo/caja.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test.use({ viewport: { width: 390, height: 844 } })

test('the phone’s back button closes what lies over the till, layer by layer, and asks for the ticket', async ({
  page,
}) => {
  const { sitio, atender } = await abrirConMenu({ Taco: 27 })
  const { abrir, boton, dialogo, ticket } = await atender(page, 'admin')
  await page.goto(`${sitio}/pos/menu-admin`)
  await page.goto(`${sitio}/pos/caja`)
  await abrir(500)

  await boton(/^Taco/).click()
  await boton(/^Ticket/).click()
  await boton('Agregar nota a Taco').click()
  await page.getByLabel('Nota', { exact: true }).fill('sin cebolla')
  await page.goBack()
  await page.getByRole('button', { name: 'Seguir aquí' }).click()
  await expect(page.getByLabel('Nota', { exact: true })).toHaveValue('sin cebolla')
  await page.goBack()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Salir' }).click()
  await expect(page.getByLabel('Nota', { exact: true })).toBeHidden()
  await expect(ticket).toBeVisible()
  await page.goBack()
  await expect(dialogo()).toHaveCount(0)

  const pregunta = page.getByRole('alertdialog', { name: '¿Salir de la caja?' })
  await page.goBack()
  await pregunta.getByRole('button', { name: 'Seguir aquí' }).click()
  await page.goBack()
  // Pressed again, the back button says no to the question, too.
  await page.goBack()
  await expect(pregunta).toBeHidden()
  await expect(boton(/^Ticket \(1\)/)).toBeVisible()
  // A swipe from the top of a phone reloads the page.
  const [delNavegador] = await Promise.all([
    page.waitForEvent('dialog'),
    page.evaluate('setTimeout(() => location.reload())'),
  ])
  expect(delNavegador.type()).toBe('beforeunload')
  await delNavegador.dismiss()
  await page.goBack()
  // Whoever has said yes is not asked again by the browser.
  const otraVez: string[] = []
  page.on('dialog', (otra) => {
    otraVez.push(otra.type())
    void otra.accept()
  })
  await pregunta.getByRole('button', { name: 'Salir' }).click()
  await expect(page).toHaveURL(/\/pos\/menu-admin$/)
  expect(otraVez).toEqual([])
})

test('a dialog that was closed otherwise is in nobody’s way, also when another page follows at once', async ({
  page,
}) => {
  const { contratar, entrar, sitio } = await abrirConMenu({ Taco: 27 })
  await entrar(page, (await contratar('admin', 'Ana López')).correo)
  await page.goto(`${sitio}/pos/clientes`)
  const menu = page.getByRole('button', { name: 'Abrir el menú' })
  const hoja = page.getByRole('dialog')
  await menu.click()
  await hoja.getByRole('link', { name: 'Menú y promociones' }).click()
  await page.getByRole('button', { name: 'Nuevo' }).click()
  await expect(hoja).toBeVisible()
  // A list that is open lies over the dialog, in which something may be half-typed.
  await page.getByRole('combobox').first().click()
  await expect(page.getByRole('listbox')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('listbox')).toBeHidden()
  await expect(hoja).toBeVisible()
  // The step back out of the dialog's entry takes the browser some milliseconds.
  for (const ms of [0, 2, 6]) {
    await page.evaluate(`(async () => {
      document.querySelector('[role="dialog"] [aria-label="Cerrar"]').click()
      await new Promise((seguir) => setTimeout(seguir, ${ms}))
      document.querySelector('header a').click()
    })()`)
    await expect(page).toHaveURL(/\/pos\/dashboard$/)
    await page.goBack()
    await expect(page).toHaveURL(/\/pos\/menu-admin$/)
    await page.getByRole('button', { name: 'Nuevo' }).click()
    await expect(hoja).toBeVisible()
  }
  // Reloaded, the page has no dialog any more, and no entry of it.
  await page.reload()
  await expect(page.getByRole('button', { name: 'Nuevo' })).toBeVisible()
  await page.goBack()
  await expect(page).toHaveURL(/\/pos\/clientes$/)
})

test('a form that is reloaded stays open, with what was typed into the site’s texts, until a yes lets it go', async ({
  page,
}) => {
  const { contratar, entrar, sitio } = await abrirRestaurante()
  await entrar(page, (await contratar('admin', 'Ana López')).correo)
  await page.goto(`${sitio}/pos/clientes`)
  await page.goto(`${sitio}/pos/sitio-web?tab=textos`)
  const frase = page.getByLabel('Frase pequeña')
  await frase.fill('Desde 1982')
  page.on('dialog', (delNavegador) => void delNavegador.accept())
  // At once: the page then adds its entries to the history while the browser already begins to load it again.
  await page.reload()
  await expect(frase).toHaveValue('Desde 1982')
  await expect(page).toHaveURL(/\/pos\/sitio-web\?tab=textos$/)

  await page.goBack()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Salir' }).click()
  await expect(page).toHaveURL(/\/pos\/clientes$/)
  await page.goForward()
  await expect(frase).toHaveValue('')
})

test('however often the button is pressed, a ticket is not lost without a yes', async () => {
  const { sitio, atender } = await abrirConMenu({ Taco: 27 })
  await conBotonAtras(async (page, pulsarAtras) => {
    const { abrir, boton } = await atender(page, 'admin')
    await page.goto(`${sitio}/pos/menu-admin`)
    await page.goto(`${sitio}/pos/caja`)
    await abrir(500)
    await boton(/^Taco/).click()
    for (let vez = 1; vez <= 4; vez++) {
      await pulsarAtras()
      // About as long as the page takes to ask, or to take the question back.
      await new Promise((seguir) => setTimeout(seguir, 400))
    }
    await expect(page).toHaveURL(/\/pos\/caja$/)
    await expect(page.getByRole('button', { name: /^Ticket \(1\)/, includeHidden: true })).toBeVisible()
  })
})
