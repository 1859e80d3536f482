import { type Browser, expect, type Page, test } from '@playwright/test'
import { abrirRestaurante } from './apoyo/restaurante.ts'

const raiz = `taqueria-${Date.now().toString(36)}.mx`
const host = `www.${raiz}`

test('a contested domain goes to the restaurant that proves it, and its site opens there', async ({
  page,
  browser,
}) => {
  const abrir = async (pagina: Page) => {
    const restaurante = await abrirRestaurante()
    await restaurante.entrar(pagina, (await restaurante.contratar('admin', 'Ana')).correo)
    await pagina.goto(`${restaurante.sitio}/pos/sitio-web?tab=dominio`)
    await pagina.getByLabel('Paso 1: escribe tu dominio').fill(raiz)
    await pagina.getByRole('button', { name: 'Conectar dominio' }).click()
    return restaurante
  }
  const ajena = await browser.newPage()
  await abrir(ajena)
  await expect(ajena.getByText(`Conectamos ${host}`)).toBeVisible()
  await expect(ajena.getByText('Conectando', { exact: true })).toBeVisible()

  const { sitio } = await abrir(page)
  const reto = page.getByRole('alert').filter({ hasText: `Otra cuenta está intentando conectar ${host}` })
  await expect(reto).toBeVisible()
  await page.getByRole('button', { name: 'Comprobar y conectar' }).click()
  await expect(
    page.getByText('Aún no vemos tu registro TXT. Puede tardar unos minutos; vuelve a intentarlo.'),
  ).toBeVisible()

  const escribir = async (tipo: string, nombre: string, valor: string) => {
    const form = { tipo, nombre, valor }
    await page.request.post(`http://127.0.0.1:${new URL(sitio).port}/dobles/dns/panel/${raiz}`, { form })
  }
  const fila = reto.getByRole('row').filter({ hasText: '_tavrix.www' }).getByRole('cell')
  await escribir('TXT', await fila.nth(1).innerText(), await fila.nth(2).innerText())
  await page.getByRole('button', { name: 'Comprobar y conectar' }).click()
  await expect(reto).toBeHidden()

  const tarjeta = page.getByRole('region', { name: host })
  await expect(tarjeta.getByText('Registro TXT encontrado: el dominio es tuyo')).toBeVisible()
  const destino = await tarjeta
    .getByRole('row')
    .filter({ hasText: 'CNAME' })
    .getByRole('cell')
    .nth(2)
    .innerText()
  await escribir('CNAME', 'www', destino)
  await tarjeta.getByRole('button', { name: 'Revisar ahora' }).click()
  await expect(tarjeta.getByText('Activo · falta la raíz')).toBeVisible()
  await escribir(
    'A',
    '@',
    await tarjeta.getByRole('row').filter({ hasText: '@' }).getByRole('cell').nth(2).innerText(),
  )
  await tarjeta.getByRole('button', { name: 'Revisar ahora' }).click()
  await expect(tarjeta.getByText('Todo listo')).toBeVisible()
  await ajena.getByRole('button', { name: 'Revisar ahora' }).click()
  await expect(ajena.getByText(/^Otra cuenta ya demostró que este dominio es suyo/)).toBeVisible()

  for (const nombre of [host, raiz]) await verSitio(browser, nombre, new URL(sitio).port)
})

/** Opens a domain's page as whoever types it, with a browser that finds it on this machine. */
async function verSitio(browser: Browser, nombre: string, puerto: string) {
  const suyo = await browser.browserType().launch({
    ...test.info().project.use.launchOptions,
    args: [`--host-resolver-rules=MAP ${nombre} 127.0.0.1 , MAP * ~NOTFOUND`],
  })
  const pagina = await suyo.newPage()
  await pagina.goto(`http://${nombre}:${puerto}/`)
  await expect(pagina.getByRole('heading', { name: 'La Prueba' }).first()).toBeVisible()
  await suyo.close()
}
