/*
 * Opens the profile dialog of an administrator and checks that a failed reading or writing is
 * neither hidden nor made worse. Both tests intercept the requests for the profile's row, watch
 * what the dialog says, then lift the interception and try again in the same dialog. What was
 * really saved is read from the database afterwards.
 */
import { expect, type Page, test } from '@playwright/test'
import { abrirRestaurante } from './apoyo/restaurante.ts'

/**
 * Fits the reading as well as the writing of the row, so whoever wants to disturb one of them has
 * to look at the method.
 */
const FILA_DE_PERFIL = /\/rest\/v1\/profiles/
const pixel = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
)

async function abrirPerfil(page: Page) {
  await page.getByRole('button', { name: /Administrador/ }).click()
  await page.getByRole('menuitem', { name: 'Mi Perfil' }).click()
  return page.getByRole('dialog', { name: 'Mi Perfil' })
}

test('a profile that could not be read is never written over', async ({ page }) => {
  const { backend, contratar, entrar } = await abrirRestaurante()
  const ana = await contratar('admin', 'Ana López')
  const leerFila = async () => {
    const { data } = await backend.from('profiles').select('full_name, phone').eq('user_id', ana.id).single()
    return data
  }
  await backend.from('profiles').update({ phone: '5512345678' }).eq('user_id', ana.id).throwOnError()
  await entrar(page, ana.correo)

  await page.route(FILA_DE_PERFIL, (ruta) => ruta.fulfill({ status: 500, json: { message: 'caída' } }))
  const dialogo = await abrirPerfil(page)
  await expect(dialogo).toContainText('No se pudo leer tu perfil')
  // A form without the real values could be saved over them, so there must be no button to do it
  // with.
  await expect(dialogo.getByRole('button', { name: 'Guardar Cambios' })).toHaveCount(0)

  await page.unroute(FILA_DE_PERFIL)
  await dialogo.getByRole('button', { name: 'Reintentar' }).click()
  await dialogo.getByLabel('Nombre completo').fill('Ana María López')
  // Meanwhile a colleague corrects her number.
  await backend.from('profiles').update({ phone: '5587654321' }).eq('user_id', ana.id).throwOnError()
  // Changing tabs and back must not throw away the name she has typed but not saved.
  await dialogo.getByRole('tab', { name: 'Seguridad' }).click()
  await dialogo.getByRole('tab', { name: 'Información' }).click()
  await dialogo.getByRole('button', { name: 'Guardar Cambios' }).click()
  await expect(page.getByText('Perfil actualizado')).toBeVisible()
  // The notice has to go by itself, while the dialog stays open.
  await expect(page.getByText('Perfil actualizado')).toHaveCount(0)
  await expect(dialogo).toBeVisible()
  // The form had read 5512345678, yet the colleague's number survives: just the field she changed
  // may be written.
  expect(await leerFila()).toEqual({ full_name: 'Ana María López', phone: '5587654321' })
  await page.keyboard.press('Escape')
  await expect(page.getByRole('button', { name: /Ana María López/ })).toBeVisible()
})

test('a new photo counts as changed only when the profile names it', async ({ page }) => {
  const { backend, empresa, contratar, entrar } = await abrirRestaurante()
  const ana = await contratar('admin', 'Ana López')
  await entrar(page, ana.correo)
  const dialogo = await abrirPerfil(page)
  const foto = { name: 'mi niña.png', mimeType: 'image/png', buffer: pixel }
  await expect(dialogo.getByLabel('Nombre completo')).toHaveValue('Ana López')

  await page.route(FILA_DE_PERFIL, (ruta) => {
    // This is how PostgREST answers when one row is asked for and none matches. The upload goes to
    // another address and is let through, so the photo may be stored while the profile does not
    // name it.
    const ningunaFila = { status: 406, json: { code: 'PGRST116', message: 'The result contains 0 rows' } }
    return ruta.request().method() === 'PATCH' ? ruta.fulfill(ningunaFila) : ruta.continue()
  })
  await dialogo.locator('input[type=file]').setInputFiles(foto)
  await expect(page.getByText('No se pudo actualizar el perfil')).toBeVisible()
  await expect(page.getByText('Foto actualizada')).toHaveCount(0)

  await page.unroute(FILA_DE_PERFIL)
  await dialogo.locator('input[type=file]').setInputFiles(foto)
  await expect(page.getByText('Foto actualizada')).toBeVisible()
  const { data } = await backend
    .from('profiles')
    .select('avatar_url')
    .eq('user_id', ana.id)
    .single()
    .throwOnError()
  // Without the address of this machine, which means nothing to another device.
  expect(data.avatar_url?.startsWith(`/storage/v1/object/public/avatars/${empresa}/${ana.id}/avatar-`)).toBe(
    true,
  )
  // The stored path is used as it is, so the browser completes it with the host it is on.
  await expect(dialogo.locator('img')).toHaveAttribute('src', data.avatar_url ?? '')
})
