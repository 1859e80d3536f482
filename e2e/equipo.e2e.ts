import { expect, test } from '@playwright/test'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test('a driver works in two branches, and is out at once when shut out', async ({ page, browser }) => {
  const restaurante = await abrirRestaurante()
  const { backend, empresa: company_id, sucursal, contratar, comoPersona, entrar } = restaurante
  const linea = await abrirLinea()
  const sitio = linea.hacia(restaurante.sitio)
  await backend
    .from('branches')
    .insert([
      { company_id, name: 'Norte', slug: 'norte', display_order: 1 },
      { company_id, name: 'Sur', slug: 'sur', display_order: 2 },
    ])
    .throwOnError()
  const admin = await contratar('admin', 'Ana López')
  await entrar(page, admin.correo, sitio)
  await page.goto(`${sitio}/pos/usuarios`)

  const correo = `beto-${company_id}@recorrido.test`
  await page.getByRole('button', { name: 'Nuevo Usuario' }).click()
  const dialogo = page.getByRole('dialog', { name: 'Crear Nuevo Usuario' })
  await dialogo.getByLabel('Nombre Completo').fill('Beto Ruiz')
  await dialogo.getByLabel('Correo Electrónico').fill(correo)
  await dialogo.getByLabel('Contraseña', { exact: true }).fill('corta')
  await dialogo.getByLabel('Rol').click()
  await page.getByRole('option', { name: 'Repartidor' }).click()
  await dialogo.getByLabel('Teléfono del Repartidor').fill('5512345678')
  for (const nombre of ['Centro', 'Norte', 'Sur']) {
    await dialogo.getByRole('button', { name: nombre }).click()
  }
  await dialogo.getByRole('button', { name: 'Crear Usuario' }).click()
  await expect(page.getByText(/al menos 8 caracteres/)).toBeVisible()

  // The account is made, and nobody hears of it: the form must neither fail nor hire him twice.
  linea.poner('pierdeRespuesta', /create-user/)
  await dialogo.getByLabel('Contraseña', { exact: true }).fill('clave-de-beto')
  await dialogo.getByRole('button', { name: 'Crear Usuario' }).click()
  await expect(page.getByText('Usuario creado correctamente')).toBeVisible()

  const fila = page.getByRole('listitem').filter({ hasText: correo })
  await expect(fila).toContainText('Norte · Sur')
  await expect(fila).not.toContainText('Centro')
  await expect(page.getByRole('button', { name: 'Norte (1)' })).toBeVisible()

  // Another branch that the line refuses must not cost him those he works in.
  linea.poner('rechaza', /user_branches\?on_conflict/)
  await page.getByRole('button', { name: 'Editar Beto Ruiz' }).click()
  const edicion = page.getByRole('dialog', { name: 'Editar Usuario' })
  for (const nombre of ['Norte', 'Sur', 'Centro']) {
    await edicion.getByRole('button', { name: nombre }).click()
  }
  await edicion.getByRole('button', { name: 'Guardar' }).click()
  await expect(page.getByText('Error al actualizar usuario')).toBeVisible()
  linea.poner('pasa')
  await page.reload()
  await expect(fila).toContainText('Norte · Sur')

  // Hired for another branch than the open one, a manager never had the PIN of this one.
  const suyo = await comoPersona(admin.correo)
  await suyo.rpc('set_pin_cancelacion', { p_branch: sucursal, p_pin: '802914' }).throwOnError()
  await page.getByRole('button', { name: 'Nuevo Usuario' }).click()
  await dialogo.getByLabel('Nombre Completo').fill('Eva Ruiz')
  await dialogo.getByLabel('Correo Electrónico').fill(`eva-${company_id}@recorrido.test`)
  await dialogo.getByLabel('Contraseña', { exact: true }).fill('clave-de-eva')
  await dialogo.getByLabel('Rol').click()
  await page.getByRole('option', { name: 'Encargado de Sucursal' }).click()
  for (const nombre of ['Centro', 'Sur']) await dialogo.getByRole('button', { name: nombre }).click()
  // Nobody hears that the account is there already, and its branch was the wrong one.
  linea.poner('pierdeRespuesta', /create-user|equipo_de_alta/)
  await dialogo.getByRole('button', { name: 'Crear Usuario' }).click()
  await expect(page.getByText('Error al crear usuario')).toBeVisible()
  linea.poner('pasa')
  for (const nombre of ['Sur', 'Norte']) await dialogo.getByRole('button', { name: nombre }).click()
  await dialogo.getByRole('button', { name: 'Crear Usuario' }).click()
  await expect(page.getByText('Usuario creado correctamente')).toBeVisible()
  const suFila = page.getByRole('listitem').filter({ hasText: 'Eva Ruiz' })
  await expect(suFila).toContainText('Norte')
  await expect(suFila).not.toContainText(/Centro|Sur/)

  const telefono = await (await browser.newContext()).newPage()
  const pedirEntrar = async () => {
    await telefono.goto(`${sitio}/pos`)
    await telefono.getByLabel('Correo electrónico').fill(correo)
    await telefono.getByLabel('Contraseña', { exact: true }).fill('clave-de-beto')
    await telefono.getByRole('button', { name: 'Iniciar sesión' }).click()
  }
  await pedirEntrar()
  await telefono.waitForURL(/\/pos\/repartidor/)

  await fila.getByRole('button', { name: 'Desactivar' }).click()
  await expect(fila).toContainText('Desactivado')
  await telefono.reload()
  await expect(telefono.getByRole('button', { name: 'Iniciar sesión' })).toBeVisible()
  await pedirEntrar()
  await expect(telefono.getByText(/Correo o contraseña incorrectos/)).toBeVisible()
  await telefono.context().close()
  await linea.cerrar()
})

test('an admin looks twice at the address by which he will sign in, and stays in with a new password', async ({
  page,
}) => {
  const { backend, empresa: company_id, sitio, contratar, entrar } = await abrirRestaurante()
  await backend.from('branches').insert({ company_id, name: 'Norte', slug: 'norte' }).throwOnError()
  const { correo } = await contratar('admin', 'Ana López')
  await entrar(page, correo)
  await page.goto(`${sitio}/pos/usuarios`)
  await page.getByRole('button', { name: 'Editar Ana López' }).click()
  await page.getByLabel('Correo Electrónico').fill(`x${correo}`)
  await page.getByRole('button', { name: 'Guardar' }).click()
  const pregunta = page.getByRole('alertdialog', { name: '¿Cambiar tu correo?' })
  await expect(pregunta).toContainText(`x${correo}`)
  await pregunta.getByRole('button', { name: 'Cancelar' }).click()

  await page.getByLabel('Correo Electrónico').fill(correo)
  await page.getByLabel('Contraseña nueva (opcional)').fill('otra-clave-de-ana')
  await page.getByRole('dialog').getByRole('button', { name: 'Norte' }).click()
  await page.getByRole('button', { name: 'Guardar' }).click()
  await expect(page.getByText('Usuario actualizado correctamente')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Norte (1)' })).toBeVisible()
})
