/*
 * Takes an owner through storing, switching on and deleting the key of a text message service
 * while the line refuses a save or loses its answer. The card on the settings page is checked
 * against the stored row, which may reveal no more than the last four characters. Meanwhile the
 * bodies of the matching responses are collected, and at the end none of them may contain the key.
 */
import { expect, test } from '@playwright/test'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test('an owner connects text messages over a bad line, and no key ever comes back', async ({ page }) => {
  const linea = await abrirLinea()
  const { backend, sitio, empresa, contratar, entrar } = await abrirRestaurante()
  const ana = await contratar('co_admin', 'Ana')
  await entrar(page, ana.correo, linea.hacia(sitio))
  const respuestas: Promise<string>[] = []
  // Registered before the settings page is opened, so that its first reads are collected too. A
  // body that cannot be read, as when its answer is lost, counts as empty instead of failing the
  // test.
  page.on('response', (respuesta) => {
    if (/integrations/.test(respuesta.url())) respuestas.push(respuesta.text().catch(() => ''))
  })
  await page.goto(`${linea.hacia(sitio)}/pos/configuracion?tab=integraciones`)
  const tarjeta = page.getByRole('region', { name: 'SMS (LabsMobile)' })
  const encender = tarjeta.getByRole('switch', { name: 'Encender SMS (LabsMobile)' })
  const guardar = tarjeta.getByRole('button', { name: 'Guardar' })
  const token = tarjeta.getByLabel('Token de API', { exact: true })
  await expect(encender).toBeDisabled()

  await tarjeta.getByRole('button', { name: 'SMS (LabsMobile)' }).click()
  // Spaces alone do not count as a key, so saving must stay blocked.
  await token.fill('   ')
  await expect(guardar).toBeDisabled()
  await token.fill('llave-muy-secreta-9876')
  await tarjeta.getByLabel('Remitente').fill('LAPRUEBA')

  // After a refusal the typed key has to stay in its field, or the owner would need to find it
  // again.
  linea.poner('rechaza', /integrations-save/)
  await guardar.click()
  await expect(page.getByText('El servidor no contestó')).toBeVisible()
  await expect(token).toHaveValue('llave-muy-secreta-9876')
  // Saved, but nobody hears of it: the screen reads what holds, and the key may be sent again.
  linea.poner('pierdeRespuesta', /integrations-save/)
  await guardar.click()
  await expect(tarjeta.getByText('Configurado · termina en 9876')).toBeVisible()
  linea.poner('pasa')
  await guardar.click()
  await expect(page.getByText('Integración guardada')).toBeVisible()
  await expect(token).toHaveValue('')

  await encender.click()
  await expect(page.getByText('SMS (LabsMobile): encendido')).toBeVisible()
  await page.reload()
  await expect(tarjeta.getByText('Encendida')).toBeVisible()
  const guardada = () =>
    backend
      .from('company_integrations')
      .select('enabled, config, secret_hint')
      .eq('company_id', empresa)
      .single()
      .throwOnError()
  // An exact comparison of the selected columns: the sender is kept readable, while the key is
  // represented by a flag and its ending, 9876.
  expect((await guardada()).data).toEqual({
    enabled: true,
    config: { sender: 'LAPRUEBA' },
    secret_hint: { token: { set: true, last4: '9876' } },
  })

  await tarjeta.getByRole('button', { name: 'SMS (LabsMobile)' }).click()
  await tarjeta.getByRole('button', { name: 'Borrar Token de API' }).click()
  await expect(tarjeta.getByText('Sin configurar')).toBeVisible()
  expect((await guardada()).data.secret_hint).toEqual({})
  // The searched word comes from the middle of the key, so the permitted ending 9876 does not trip
  // this check.
  expect((await Promise.all(respuestas)).join()).not.toContain('secreta')
})
