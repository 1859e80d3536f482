/*
 * Follows ingredients through warehouse, transport, branch stock, sale and count, checking the
 * quantities after each move. The first test uses two browsers, the office behind a controllable
 * line and a branch tablet, so that lost answers and a cancellation during reception can be
 * staged. Its figures are cumulative: each step starts from the stock the previous one left. The
 * second test stays on one page and checks waste, the low stock warning and double presses.
 */
import { expect, type Page, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'
import { abrirLinea } from './apoyo/linea.ts'
import { abrirRestaurante } from './apoyo/restaurante.ts'

const boton = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const aviso = (page: Page, texto: string | RegExp) => page.getByRole('listitem').filter({ hasText: texto })
const fila = (page: Page, texto: string) => page.getByRole('row').filter({ hasText: texto })

/**
 * The search field belongs to the picker that the first click opens. Enter then takes the match,
 * so the text searched for has to single out the wanted ingredient.
 */
async function elegir(page: Page, campo: string | RegExp, buscado: string): Promise<void> {
  await boton(page, campo).click()
  await page.getByRole('textbox', { name: 'Buscar', exact: true }).fill(buscado)
  await page.keyboard.press('Enter')
}

test('what is bought reaches the branch, less what was lost on the way, and leaves it with every dish', async ({
  page,
  browser,
}) => {
  const restaurante = await abrirConMenu({ Barbacoa: 200 })
  const { backend, empresa, sitio, contratar, entrar } = restaurante
  const { data: carne } = await backend
    .from('ingredients')
    .insert({ company_id: empresa, name: 'Carne', unit: 'g' })
    .select('id')
    .single()
    .throwOnError()
  const { data: platillo } = await backend.from('products').select('id').eq('company_id', empresa).single()
  // One dish uses 250 g, which is what the sale further down must take from the branch.
  await backend
    .from('product_recipes')
    .insert({ company_id: empresa, product_id: platillo?.id ?? '', ingredient_id: carne.id, quantity: 250 })
    .throwOnError()
  const linea = await abrirLinea()
  const casa = linea.hacia(sitio)
  const caja = await restaurante.atender(page, 'admin', casa)
  await caja.abrir(500)

  await page.goto(`${casa}/pos/bodega`)
  async function comprar(kilos: string, costo: string): Promise<void> {
    await page.getByRole('tab', { name: 'Entrada' }).click()
    await elegir(page, 'Insumo', 'carne')
    await page.getByLabel('Cantidad de Carne').fill(kilos)
    await page.getByLabel('Costo por kg de Carne').fill(costo)
    await boton(page, 'Registrar entrada').click()
  }
  // The purchase is stored, and nobody hears of it.
  linea.poner('pierdeRespuesta', /bodega_registrar_compra/)
  await comprar('2', '150')
  await expect(aviso(page, 'no se registrará dos veces')).toBeVisible()
  linea.poner('pasa')
  // The form is sent again although the first purchase was stored. The row must show 2 kg, since 4
  // kg would mean that it was booked twice.
  await boton(page, 'Registrar entrada').click()
  await expect(aviso(page, 'Entrada registrada en bodega')).toBeVisible()
  await expect(fila(page, 'Carne')).toContainText('2 kg')
  await comprar('1', '180')
  // The cost is a weighted average: 2 kg at 150 and 1 kg at 180 make 480, and 480 / 3 kg gives 160
  // per kg.
  await expect(fila(page, 'Carne')).toContainText(/3 kg.*\$160\.00\/kg.*\$480\.00/)

  async function enviarAlCentro(kilos: string, habia: string): Promise<void> {
    await page.getByRole('tab', { name: 'Enviar a sucursal' }).click()
    await page.getByRole('combobox', { name: 'Sucursal' }).click()
    await page.getByRole('option', { name: 'Centro' }).click()
    await elegir(page, 'Insumo', 'carne')
    // Waiting for the stock on hand keeps the shipment from being filled in before the previous
    // movement has arrived on the screen.
    await expect(page.getByText(`En bodega: ${habia} kg`)).toBeVisible()
    await page.getByLabel('Cantidad de Carne').fill(kilos)
    await boton(page, 'Enviar').click()
  }
  await enviarAlCentro('2', '3')
  await expect(page.getByText('En camino', { exact: true })).toBeVisible()

  // The tablet has its own context and therefore its own session, and it is not given the line's
  // address, so the faults set for the office are not meant for it.
  const tableta = await (await browser.newContext()).newPage()
  await entrar(tableta, (await contratar('encargado', 'Rocío Paz')).correo)
  await boton(tableta, 'Recibir el envío #1').click()
  // A quantity with two points must be refused rather than quietly cut down to 1.5.
  await tableta.getByLabel('Llegó de Carne').fill('1.5.0')
  await boton(tableta, 'Confirmar recepción').click()
  await expect(aviso(tableta, 'los decimales van con punto')).toBeVisible()
  // 2 kg were sent and 1.5 kg arrive, which is the one difference reported. The missing half kilo
  // never enters the branch stock.
  await tableta.getByLabel('Llegó de Carne').fill('1.5')
  await boton(tableta, 'Confirmar recepción').click()
  await expect(aviso(tableta, 'Recibido con 1 diferencia(s); quedó registrado.')).toBeVisible()
  await expect(tableta.getByText('Envíos de bodega por recibir')).toBeHidden()

  // The warehouse takes one back while the branch counts it: it must not enter both stocks.
  await enviarAlCentro('1', '1')
  await expect(page.getByText('En camino', { exact: true })).toBeVisible()
  await tableta.reload()
  await boton(tableta, 'Recibir el envío #2').click()
  await boton(page, /Cancelar el envío #2/).click()
  linea.poner('pierdeUna', /traspaso_cancelar/)
  await boton(page, 'Cancelar envío').click()
  await expect(aviso(page, 'Envío cancelado')).toBeVisible()
  linea.poner('pasa')
  // The tablet still shows the shipment as open. The cancellation was confirmed before this press,
  // so the reception must fail and leave the stock alone.
  await boton(tableta, 'Confirmar recepción').click()
  await expect(aviso(tableta, 'Bodega canceló este envío: no entró nada al inventario')).toBeVisible()

  await page.goto(`${casa}/pos/caja`)
  await caja.pedirParaLlevar('Barbacoa')
  await caja.boton('Enviar a cocina $200.00').click()
  await caja.abrirCuenta(/Llevar/)
  await caja.cobrarEnEfectivo(200)
  await expect(caja.aviso('Venta finalizada')).toBeVisible()

  await page.goto(`${casa}/pos/inventario?tab=movimientos`)
  // 1.5 kg received less 250 g for the dish leaves 1.25 kg. Had the cancelled kilo come in, the
  // balance would be 2.25 kg.
  await expect(fila(page, 'Venta')).toContainText(/-250 g.*1\.25 kg/)
  await boton(page, 'Nuevo Movimiento').click()
  await elegir(page, 'Ingrediente', 'carne')
  await page.getByRole('combobox', { name: 'Tipo de Movimiento' }).click()
  await page.getByRole('option', { name: 'Ajuste de Inventario' }).click()
  // Pressed without a count on purpose: a blank field must not be taken as a count of zero, which
  // would wipe out the stock.
  await boton(page, 'Registrar').click()
  await expect(aviso(page, 'escribe el conteo')).toBeVisible()
  // The count is the new stock, not the change: from 1.25 kg to 1.2 kg the movement has to be -50
  // g.
  await page.getByLabel('Conteo físico (stock nuevo)').fill('1.2')
  await boton(page, 'Registrar').click()
  await expect(fila(page, 'Ajuste')).toContainText(/-50 g.*1\.2 kg/)
  await linea.cerrar()
})

test('an ingredient with waste runs out, and no button counts twice', async ({ page }) => {
  const { sitio, contratar, entrar } = await abrirRestaurante()
  await entrar(page, (await contratar('admin', 'Ana Ríos')).correo)
  await page.goto(`${sitio}/pos/inventario`)
  await boton(page, 'Nuevo Ingrediente Base').click()
  await page.getByLabel('Nombre *').fill('Aguacate')
  await page.getByRole('combobox', { name: 'Unidad' }).click()
  await page.getByRole('option', { name: 'Kilogramos' }).click()
  await page.getByLabel('Costo/Unidad').fill('80')
  await page.getByLabel('Stock Inicial (Bruto)').fill('10')
  await page.getByLabel('Mínimo Alerta').fill('3')
  await page.getByLabel('Factor (0.01 - 1.00)').click()
  // Typed key by key, unlike fill, so the field has to cope with unfinished values such as "0." on
  // the way to 0.7.
  await page.keyboard.type('0.7')
  await boton(page, 'Guardar').click()
  // 10 kg gross at a factor of 0.7 gives 7 kg of usable stock. The cells of the row follow each
  // other without spaces in its text.
  await expect(fila(page, 'Aguacate')).toContainText(/10 kg70%7 kg3 kg\$80\.00\/kg/)

  await page.getByRole('tab', { name: 'Movimientos' }).click()
  async function mover(tipo: string, cantidad: string): Promise<void> {
    await boton(page, 'Nuevo Movimiento').click()
    await elegir(page, 'Ingrediente', 'agua')
    await page.getByRole('combobox', { name: 'Tipo de Movimiento' }).click()
    await page.getByRole('option', { name: tipo }).click()
    await page.getByLabel('Cantidad').fill(cantidad)
    // The double press is deliberate: each call may record one movement at most.
    await boton(page, 'Registrar').dblclick()
  }
  // 10 - 7.5 leaves 2.5 kg, which is below the minimum of 3 and brings up the warning.
  await mover('Salida', '7.5')
  await boton(page, /1 ingrediente con stock bajo/).click()
  await expect(page.getByText('Aguacate: 2.5 kg')).toBeVisible()
  await mover('Salida', '3')
  // 3 kg cannot be taken from 2.5 kg. The double press may raise the notice twice, hence first().
  await expect(aviso(page, 'Stock insuficiente').first()).toBeVisible()
  await boton(page, 'Cancelar').click()
  // 2.5 + 1 gives 3.5 kg, above the minimum again, while a movement counted twice would end at 4.5
  // kg.
  await mover('Entrada', '1')
  await expect(page.getByText(/stock bajo/)).toBeHidden()
  await page.getByRole('tab', { name: 'Ingredientes' }).click()
  // The movements, which name it too, may stand there for another moment.
  await expect(fila(page, 'Aguacate').filter({ hasText: '3.5 kg' })).toBeVisible()
})
