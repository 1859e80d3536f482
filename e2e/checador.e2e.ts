/*
 * Checks that an employee's clock-in and clock-out survive requests that are refused or whose
 * answer is lost. The page reaches the site through abrirLinea, whose mode the test switches,
 * while rows are written straight to the backend.
 */
import { expect, test } from '@playwright/test'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test('a punch that arrives after nobody waited for it any more is not undone by the next one', async ({
  page,
}) => {
  const { backend, sitio, sucursal, contratar, entrar } = await abrirRestaurante()
  const linea = await abrirLinea()
  const { id, correo } = await contratar('mesero', 'Luis Prado')
  await entrar(page, correo, linea.hacia(sitio))
  await page.goto(new URL('/pos/checador', page.url()).href)
  linea.poner('rechaza', /time_clock_punch/)
  const entrada = page.getByRole('button', { name: 'Registrar Entrada' })
  await entrada.click()
  await expect(page.getByText('No se pudo registrar la checada')).toBeVisible()
  await expect(entrada).toBeEnabled()
  linea.poner('pasa')
  const haceUnMinuto = new Date(Date.now() - 60_000).toISOString()
  // Stands in for the refused punch turning up late, dated a minute ago.
  await backend
    .from('time_clock_entries')
    .insert({ user_id: id, branch_id: sucursal, clock_in: haceUnMinuto })
    .throwOnError()

  // The employee is already clocked in by now, so this press must confirm the entry and not end
  // it.
  await entrada.click()
  await expect(page.getByText('Entrada registrada')).toBeVisible()
  await expect(page.getByText('Trabajando')).toBeVisible()
  // Done, but nobody hears of it.
  linea.poner('pierdeRespuesta', /time_clock_punch/)
  await page.getByRole('button', { name: 'Registrar Salida' }).click()
  await expect(page.getByText('Salida registrada')).toBeVisible()
  await linea.cerrar()
})
