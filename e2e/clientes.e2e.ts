/*
 * Plays one long story in a browser against a fresh restaurant: three customers are mailed, the
 * sending is cut off after two letters, and a second run has to finish it without repeating any.
 * What went out is counted from the letter files on disk, not from what the page claims. The steps
 * build on each other: the unsubscribe link comes out of a letter of that mailing, and the offline
 * search at the end needs the list still on screen.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from '@playwright/test'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test('a mail whose page dies still reaches everybody once, and its link takes a customer off the list', async ({
  page,
  browser,
}) => {
  const casa = await abrirRestaurante()
  // The index makes each phone and address distinct: Eva Luna, at index 1, gets the phone ending
  // in 71 that the first search types. The company's prefix in the address lets cartas pick out
  // this restaurant's letters in the folder.
  const gente = ['Ana Ruiz', 'Eva Luna', 'Luz Mar'].map((name, i) => ({
    company_id: casa.empresa,
    name,
    phone: `551234567${i}`,
    email: `${casa.empresa.slice(0, 8)}-${i}@correo.test`,
  }))
  await casa.backend.from('customers').insert(gente).throwOnError()
  const cartas = () => {
    const buzon = join(process.env.DATOS_DE_RECORRIDOS ?? '', 'correo')
    // The folder comes with the first letter.
    if (!existsSync(buzon)) return []
    return readdirSync(buzon)
      .filter((archivo) => archivo.includes(`${casa.empresa.slice(0, 8)}-`) && archivo.endsWith('.html'))
      .map((archivo) => readFileSync(join(buzon, archivo), 'utf8'))
  }

  await casa.entrar(page, (await casa.contratar('admin', 'Rosa')).correo)
  await page.goto(`${casa.sitio}/pos/clientes`)
  await page.getByPlaceholder('Buscar nombre o teléfono...').fill('5512345671')
  await page.getByRole('button', { name: 'Eva Luna', exact: true }).click()
  await expect(page.getByText('No hay direcciones registradas')).toBeVisible()
  await page.getByRole('button', { name: 'Cerrar' }).last().click()
  await page.getByPlaceholder('Buscar nombre o teléfono...').fill('')

  // Two letters go out, and the page is closed before the third.
  let van = 0
  await page.route('**/functions/v1/send-email', (ruta) => {
    van++
    // From the third request on, the route is neither continued nor aborted, so it hangs and the
    // page is still sending when it is closed.
    if (van <= 2) return ruta.continue()
  })
  await page.getByRole('button', { name: 'Email masivo' }).click()
  await page.getByLabel('Asunto').fill('Martes 2x1')
  await page.getByLabel('Mensaje').fill('Te esperamos')
  await page.getByRole('button', { name: 'Enviar a 3' }).click()
  await expect.poll(() => cartas().length).toBe(2)
  // Whoever wants to stop it does not wait for a long book on a slow line.
  await page.keyboard.press('Escape')
  // Left unanswered on purpose: the dialog stays busy reading the contacts, which is when Detener
  // has to be there.
  await page.route('**/contactos_de_clientes', () => {})
  await page.getByPlaceholder('Buscar nombre o teléfono...').fill('a')
  await page.getByRole('button', { name: 'Email masivo' }).click()
  await expect(page.getByRole('button', { name: 'Detener' })).toBeVisible()
  page.on('dialog', (pregunta) => void pregunta.accept())
  await page.reload()
  // Both held routes must go, or the second run would hang as the first did.
  await page.unrouteAll({ behavior: 'ignoreErrors' })

  await page.getByRole('button', { name: 'Email masivo' }).click()
  await expect(page.getByText('Este correo se quedó a medias.')).toBeVisible()
  await page.getByRole('button', { name: 'Enviar a 3' }).click()
  await expect(page.getByText('3 enviados, 0 fallidos de 3 clientes')).toBeVisible()
  // Two letters from before the reload and one from after it make three; sending to everybody
  // again would have left five.
  expect(cartas()).toHaveLength(3)

  const suya = cartas().find((carta) => carta.includes(`Para: ${gente[0]?.email}`)) ?? ''
  // A new context has no session, so the link has to work for someone who is not signed in.
  const visita = await (await browser.newContext()).newPage()
  await visita.goto(/http\S+\/baja\?\S+/.exec(suya)?.[0] ?? '')
  await expect(visita.getByRole('heading', { name: 'Listo, Ana Ruiz' })).toBeVisible()
  // The open book hears of it.
  await page.getByRole('button', { name: 'Email masivo' }).click()
  await expect(page.getByRole('button', { name: 'Enviar a 2' })).toBeVisible()
  await page.getByRole('button', { name: 'Cancelar' }).click()

  // Without network nobody is shown under a search that did not find him.
  await expect(page.getByRole('button', { name: 'Ana Ruiz', exact: true })).toBeVisible()
  await page.context().setOffline(true)
  await page.getByPlaceholder('Buscar nombre o teléfono...').fill('Luz')
  await expect(page.getByText('No se pudo leer lo último del servidor.')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Ana Ruiz', exact: true })).toBeHidden()
})
