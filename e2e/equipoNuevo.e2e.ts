/*
 * Walks an admin through the team step of the welcome page until two new people hold working
 * accounts. The admin's page and the later sign-ins use addresses from one controllable line,
 * whose mode is switched between steps to lose an answer and then let traffic through again. The
 * passwords are read from the form along the way and used at the end, so they must be taken while
 * the form still shows them.
 */
import { expect, test } from '@playwright/test'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test('the first people get their access, after a used address, a lost answer and a reload too', async ({
  page,
  browser,
}) => {
  const { empresa, contratar, entrar, ...restaurante } = await abrirRestaurante()
  const linea = await abrirLinea()
  const sitio = linea.hacia(restaurante.sitio)
  const admin = await contratar('admin', 'Carla Niño')
  await entrar(page, admin.correo, sitio)
  const abrirPaso = async () => {
    await page.goto(`${sitio}/pos/bienvenida`)
    await page.getByRole('button', { name: 'Equipo' }).click()
  }
  const campo = (que: string, numero: number) => page.getByLabel(`${que} de la persona ${numero}`)
  const ana = `ana-${empresa}@recorrido.test`
  const beto = `beto-${empresa}@recorrido.test`

  await abrirPaso()
  await campo('Nombre', 1).fill('Ana Luz')
  await campo('Correo', 1).fill(ana)
  // Taken before the step is opened anew, because the browser's session storage must not hold this
  // password afterwards and the sign-in below still needs it.
  const claveDeAna = await campo('Contraseña', 1).inputValue()
  await page.getByRole('button', { name: 'Otra persona' }).click()
  await campo('Nombre', 2).fill('Beto Ruiz')
  // The admin's own address already has an account, so this row is refused while Ana's goes
  // through: one access to copy, not two and not none.
  await campo('Correo', 2).fill(admin.correo)
  await page.getByRole('button', { name: 'Agregar 2 personas' }).click()
  await expect(
    page.getByText('Algunas personas no se pudieron agregar. Revisa los mensajes en rojo.'),
  ).toBeVisible()
  await expect(page.getByRole('alert').filter({ hasText: 'Ese correo ya tiene una cuenta' })).toBeVisible()
  await expect(page.getByRole('button', { name: 'Copiar acceso' })).toHaveCount(1)

  // Beto's account is made, and this page never hears of it.
  await campo('Correo', 2).fill(beto)
  linea.poner('pierdeRespuesta', /create-user|equipo_de_alta/)
  await page.getByRole('button', { name: 'Agregar', exact: true }).click()
  await expect(page.getByText('El servidor no contestó.')).toBeVisible()
  linea.poner('pasa')

  await abrirPaso()
  await expect(
    page.getByText('Agregado. Si no anotaste su contraseña, cámbiala en Colaboradores.'),
  ).toBeVisible()
  const guardado = await page.evaluate(() => JSON.stringify(sessionStorage))
  expect(guardado).toContain(beto)
  expect(guardado).not.toContain(claveDeAna)
  // Beto's account was made before the step was opened again, yet the password shown now has to be
  // the one that lets him in. Pressing the button once more must therefore settle on this value
  // instead of failing on a used address.
  const claveDeBeto = await campo('Contraseña', 2).inputValue()
  expect(guardado).not.toContain(claveDeBeto)
  await page.getByRole('button', { name: 'Agregar', exact: true }).click()
  await expect(page.getByRole('button', { name: 'Copiar acceso' })).toBeVisible()

  for (const [correo, clave] of [
    [ana, claveDeAna],
    [beto, claveDeBeto],
  ] as const) {
    // A context of its own for each person keeps the admin's session, and that of the person
    // before, out of the sign-in.
    const suya = await (await browser.newContext()).newPage()
    await suya.goto(`${sitio}/pos`)
    await suya.getByLabel('Correo electrónico').fill(correo)
    await suya.getByLabel('Contraseña', { exact: true }).fill(clave)
    await suya.getByRole('button', { name: 'Iniciar sesión' }).click()
    await suya.waitForURL(/\/pos\/caja/)
    await suya.context().close()
  }

  // Whoever types on must not leave the page that shows the passwords.
  await campo('WhatsApp', 2).press('Enter')
  await page.getByRole('button', { name: 'Continuar' }).click()
  await expect(page.getByText('Paso 5 de 5 · Listo')).toBeVisible()
  await linea.cerrar()
})
