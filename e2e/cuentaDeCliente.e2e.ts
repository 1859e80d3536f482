import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'
import { abrirExpedidor } from './apoyo/cocina.ts'

/** The code in the last text message to this number. */
function codigoPara(telefono: string): string | undefined {
  const buzon = join(process.env.DATOS_DE_RECORRIDOS ?? '', 'sms')
  const mensajes = readdirSync(buzon)
    .sort()
    .map((archivo) => readFileSync(join(buzon, archivo), 'utf8'))
  return /\b\d{6}\b/.exec(
    mensajes.findLast((mensaje) => mensaje.includes(telefono))?.split('\n\n')[1] ?? '',
  )?.[0]
}

test('a guest makes an account, finds what he ordered before, has it again and sees it get ready', async ({
  page,
  browser,
}) => {
  const restaurante = await abrirConMenu({ Ramen: 89.5 })
  const { backend, empresa, sitio, sucursal } = restaurante
  const telefono = `55${String(Date.now()).slice(-8)}`
  await backend
    .from('company_integrations')
    .insert({
      company_id: empresa,
      provider: 'labsmobile',
      enabled: true,
      config: { verify_signup: true, username: 'una' },
      secret_hint: { token: { set: true } },
    })
    .throwOnError()
  const { data: ramen } = await backend
    .from('products')
    .select('id')
    .eq('company_id', empresa)
    .single()
    .throwOnError()
  await backend
    .from('product_proteins')
    .insert([
      { company_id: empresa, product_id: ramen.id, name: 'Pollo', price: 89.5 },
      { company_id: empresa, product_id: ramen.id, name: 'Res', price: 99 },
    ])
    .throwOnError()
  const ayer = new Date(Date.now() - 86_400_000).toISOString()
  const { data: anterior } = await backend
    .from('orders')
    .insert({
      branch_id: sucursal,
      order_number: '7',
      order_type: 'pickup',
      source: 'web',
      status: 'pagado',
      created_at: ayer,
      paid_at: ayer,
      customer_name: 'Ana',
      customer_phone: telefono,
      total: 180,
    })
    .select('id')
    .single()
    .throwOnError()
  await backend
    .from('order_items')
    .insert({
      order_id: anterior.id,
      branch_id: sucursal,
      product_id: ramen.id,
      product_name: 'Ramen (Res)',
      quantity: 2,
      unit_price: 90,
      subtotal: 180,
      created_at: ayer,
    })
    .throwOnError()

  await page.goto(`${sitio}/registro?next=/mis-pedidos`)
  await page.getByLabel('Nombre').fill('Ana Ruiz')
  await page.getByLabel('Teléfono').fill(telefono)
  await page.getByLabel('Correo electrónico').fill(`ana-${telefono}@recorrido.test`)
  await page.getByLabel('Contraseña', { exact: true }).fill('secreta')
  await page.getByRole('button', { name: 'Enviar código por SMS' }).click()
  await page.getByLabel('Código de 6 dígitos').fill('00')
  await page.getByRole('button', { name: 'Verificar y crear cuenta' }).click()
  await expect(page.getByText('Código incorrecto')).toBeVisible()
  await page.getByLabel('Código de 6 dígitos').fill(codigoPara(telefono) ?? '')
  await page.getByRole('button', { name: 'Verificar y crear cuenta' }).click()

  await expect(page.getByRole('heading', { name: 'Mis pedidos' })).toBeVisible()
  await page.getByRole('button', { name: 'Volver a pedir' }).click()
  await expect(page.getByRole('dialog', { name: 'Tu pedido' })).toContainText('$198.00')
  await page.getByRole('link', { name: 'Continuar al pedido' }).click()
  await page.getByRole('button', { name: 'Confirmar pedido · $198.00' }).click()
  await page.getByRole('link', { name: 'Seguir mi pedido' }).click()

  const paso = page.getByRole('listitem').and(page.locator('[aria-current=step]'))
  await expect(paso).toContainText('Pedido recibido')
  const cocina = await abrirExpedidor(browser, restaurante)
  await cocina.getByRole('button', { name: 'Listo' }).click()
  const { data: nuevo } = await backend
    .from('orders')
    .select('public_token')
    .eq('branch_id', sucursal)
    .neq('id', anterior.id)
    .single()
    .throwOnError()
  await page.getByRole('button', { name: 'Actualizar' }).click()
  await expect(paso).toContainText('Listo para recoger')
  await page.goto(`${sitio}/p/${nuevo.public_token}`)
  await expect(page.getByText('Ana, tu pedido está listo para recoger')).toBeVisible()

  await page.goto(`${sitio}/mis-direcciones`)
  await page.getByRole('button', { name: 'Agregar' }).click()
  const forma = page.getByRole('dialog', { name: 'Nueva dirección' })
  await forma.getByLabel('Dirección *').fill('Calle 5 número 12')
  await forma.getByRole('button', { name: 'Guardar' }).click()
  await page.getByRole('button', { name: 'Eliminar Calle 5 número 12' }).click()
  await page.getByRole('alertdialog').getByRole('button', { name: 'Eliminar' }).click()
  await expect(page.getByText('Dirección eliminada')).toBeVisible()
  await page.reload()
  await expect(page.getByText('No tienes direcciones guardadas.')).toBeVisible()
})
