import { randomUUID } from 'node:crypto'
import { expect, test } from '@playwright/test'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test('the platform’s people find a restaurant and say that a domain is its own; nobody else gets in', async ({
  page,
}) => {
  const { backend, empresa, contratar } = await abrirRestaurante()
  const host = `www.${randomUUID()}.mx`
  await backend.from('company_domains').insert({ company_id: empresa, host }).throwOnError()
  const [dueno, operador] = [await contratar('admin', 'Ana'), await contratar('sin_rol', 'Valeria')]
  await backend.from('platform_admins').insert({ user_id: operador.id }).throwOnError()
  await backend.from('user_roles').delete().eq('user_id', operador.id).throwOnError()

  async function entrar({ correo, clave }: { correo: string; clave: string }): Promise<void> {
    await page.getByLabel('Correo').fill(correo)
    await page.getByLabel('Contraseña', { exact: true }).fill(clave)
    await page.getByRole('button', { name: /^(Entrar|Iniciar sesión)$/ }).click()
  }

  await page.goto('/plataforma/empresas')
  await entrar(dueno)
  await expect(
    page.getByText(`Esta consola es solo para el equipo de Tavrix (${dueno.correo}).`),
  ).toBeVisible()
  await page.getByRole('button', { name: 'Cerrar sesión' }).click()
  // The staff's door leads the platform's people to theirs.
  await page.goto('/pos')
  await entrar(operador)
  await page.getByRole('button', { name: 'Salir' }).click()
  await page.goto('/plataforma/empresas')
  // A line that fails says nothing of who may enter.
  await page.route('**/rpc/is_platform_admin*', (peticion) => peticion.abort(), { times: 1 })
  await entrar(operador)
  await expect(page.getByText('No pudimos comprobar tu acceso')).toBeVisible()

  await page.getByLabel('Buscar').fill(host)
  await page.getByLabel('Buscar').press('Enter')
  await expect(page.getByText('1 empresa')).toBeVisible()
  await page.getByLabel('Creada desde').pressSequentially('01012020')
  await expect(page).toHaveURL(/desde=2020-01-01/)
  await page.getByRole('link', { name: 'La Prueba' }).click()
  await page.getByRole('button', { name: 'Marcar verificado' }).click()
  await expect(page.getByRole('button', { name: 'Quitar verificación' })).toBeVisible()
  const { data } = await backend.rpc('resolve_company', { p_host: host })
  expect(data).toMatchObject({ id: empresa })
  await expect(page.getByText(`Dominio verificado · ${host}`)).toBeVisible()
})
