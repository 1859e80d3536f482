import { expect, test } from '@playwright/test'
import { abrirRestaurante } from './apoyo/restaurante.ts'

test('a branch is opened under a name of its own, and stays once it has sold', async ({ page }) => {
  const { backend, empresa: company_id, sitio, contratar, entrar } = await abrirRestaurante()
  const { correo } = await contratar('co_admin', 'Ana López')
  await entrar(page, correo)
  await page.goto(`${sitio}/pos/sucursales`)

  const editor = page.getByRole('dialog', { name: 'Nueva Sucursal' })
  async function crear(nombre: string, boton = 'Nueva Sucursal') {
    await page.getByRole('button', { name: boton }).click()
    await editor.getByLabel('Nombre *').fill(nombre)
    await expect(editor.getByLabel('Identificador (slug)')).toHaveValue('ninos-heroes-2')
    await editor.getByRole('button', { name: 'Crear' }).click()
  }
  await crear('Niños Héroes #2')
  await expect(page.getByText('Sucursal creada')).toBeVisible()
  await crear('Niños Héroes 2')
  await expect(page.getByText('Ya existe una sucursal con ese identificador (slug)')).toBeVisible()
  await editor.getByLabel('Identificador (slug)').fill('otra')
  await editor.getByRole('button', { name: 'Crear' }).click()
  const fila = (nombre: string) => page.getByRole('row').filter({ hasText: nombre })
  await expect(fila('Niños Héroes 2')).toContainText('otra')

  const { data: vende } = await backend
    .from('branches')
    .select('id, display_order')
    .eq('company_id', company_id)
    .eq('slug', 'ninos-heroes-2')
    .single()
    .throwOnError()
  expect(vende.display_order).toBe(1)
  await backend
    .from('orders')
    .insert({ company_id, branch_id: vende.id, order_type: 'pickup', total: 90 })
    .throwOnError()

  async function eliminar(nombre: string) {
    await page.getByRole('button', { name: `Eliminar ${nombre}`, exact: true }).click()
    const dialogo = page.getByRole('dialog', { name: `¿Eliminar ${nombre}?` })
    const boton = dialogo.getByRole('button', { name: 'Eliminar sucursal' })
    await expect(boton).toBeDisabled()
    await dialogo.getByLabel('Escribe el nombre').fill(` ${nombre} `)
    await boton.click()
    return dialogo
  }
  await eliminar('Niños Héroes 2')
  await expect(fila('Niños Héroes 2')).toHaveCount(0)
  const dialogo = await eliminar('Niños Héroes #2')
  await expect(page.getByText(/^Esta sucursal tiene historial/)).toBeVisible()
  await dialogo.getByRole('button', { name: 'Cancelar' }).click()
  await expect(fila('Niños Héroes #2')).toContainText('Activa')
})

test('whoever deletes the branch that he stands in goes on in one that is there', async ({ page }) => {
  const { sitio, contratar, entrar } = await abrirRestaurante()
  const { correo } = await contratar('admin', 'Ana López')
  await entrar(page, correo)
  await page.goto(`${sitio}/pos/sucursales`)
  await page.getByRole('button', { name: 'Nueva Sucursal' }).click()
  await page.getByLabel('Nombre *').fill('Norte')
  await page.getByRole('button', { name: 'Crear' }).click()
  await expect(page.getByRole('button', { name: 'Sucursal activa: Centro' })).toBeVisible()

  await page.getByRole('button', { name: 'Eliminar Centro' }).click()
  await page.getByLabel('Escribe el nombre').fill('Centro')
  await page.getByRole('button', { name: 'Eliminar sucursal' }).click()
  await expect(page.getByRole('banner')).toContainText('Norte')
  await expect(page.getByRole('row').filter({ hasText: 'Centro' })).toHaveCount(0)
})

test('an owner who closes the only branch is asked first, and can open it again', async ({ page }) => {
  const { backend, empresa, sucursal, sitio, contratar, entrar } = await abrirRestaurante()
  const { correo } = await contratar('admin', 'Ana López')
  await entrar(page, correo)
  await page.goto(`${sitio}/pos/sucursales`)
  const fila = page.getByRole('row').filter({ hasText: 'Centro' })
  async function cambiarActiva() {
    await page.getByRole('button', { name: 'Editar Centro' }).click()
    await page.getByRole('switch', { name: 'Sucursal activa' }).click()
    await page.getByRole('button', { name: 'Guardar' }).click()
  }
  await cambiarActiva()
  await expect(page.getByRole('button', { name: 'Desactivar' })).toBeVisible()
  // Orders while the owner reads the question.
  const hace = (horas: number) => new Date(Date.now() - horas * 3_600_000).toISOString()
  const pedido = { company_id: empresa, branch_id: sucursal, order_type: 'pickup', source: 'web', total: 90 }
  await backend
    .from('orders')
    .insert([
      // Eaten, though the till never closed it.
      { ...pedido, paid_online: true, created_at: hace(48) },
      { ...pedido, paid_online: true, created_at: hace(0) },
      { ...pedido, paid_online: false, created_at: hace(0) },
    ])
    .throwOnError()
  await page.getByRole('button', { name: 'Desactivar' }).click()
  const porAvisar = page.getByRole('alertdialog', { name: 'Avísales que su pedido se canceló' })
  await expect(porAvisar.getByRole('listitem')).toHaveCount(2)
  await porAvisar.getByRole('button', { name: 'Listo' }).click()
  await expect(fila).toContainText('Inactiva')
  const { data: pedidos } = await backend
    .from('orders')
    .select('status')
    .eq('branch_id', sucursal)
    .order('created_at')
  expect(pedidos?.map(({ status }) => status)).toEqual(['pendiente', 'cancelado', 'cancelado'])

  // The settings of the whole restaurant do not wait for a branch.
  await page.goto(`${sitio}/pos/configuracion?tab=club`)
  await expect(page.getByRole('switch', { name: 'Club encendido' })).toBeVisible()

  await page.goto(`${sitio}/pos/sucursales`)
  await cambiarActiva()
  await expect(fila).toContainText('Activa')
  await expect(page.getByRole('banner')).toContainText('Centro')
})

test('a branch that moves takes the restaurant’s own address along', async ({ page }) => {
  const { backend, empresa, sucursal, sitio, contratar, entrar } = await abrirRestaurante()
  const donde = { address: 'Orizaba 10', phone: '5512345678' }
  await backend.from('branches').update(donde).eq('id', sucursal).throwOnError()
  await backend.from('companies').update({ contact: donde }).eq('id', empresa).throwOnError()
  const { correo } = await contratar('admin', 'Ana López')
  await entrar(page, correo)
  await page.goto(`${sitio}/pos/sucursales`)

  await page.getByRole('button', { name: 'Editar Centro' }).click()
  await page.getByLabel('Dirección', { exact: true }).fill('Colima 5')
  await page.getByLabel('Teléfono', { exact: true }).fill('5599998888')
  await page.getByRole('button', { name: 'Guardar' }).click()
  await expect(page.getByText('Sucursal actualizada')).toBeVisible()
  const { data } = await backend
    .from('branches')
    .select('address, phone, companies(contact)')
    .eq('id', sucursal)
    .single()
    .throwOnError()
  const nuevo = { address: 'Colima 5', phone: '5599998888' }
  expect(data).toEqual({ ...nuevo, companies: { contact: nuevo } })
})
