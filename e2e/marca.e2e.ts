import { expect, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'

test('a ticket keeps its design when the brand changes, and the till prints it', async ({ page }) => {
  const restaurante = await abrirConMenu({ Parrillada: 116 })
  const papel: string[] = []
  await page.exposeFunction('alPapel', (datos: number[]) => {
    // Latin-1 turns each byte into exactly one character, so printer commands and text can be
    // searched together without a byte being lost.
    papel.push(Buffer.from(datos).toString('latin1'))
  })
  // An init script runs ahead of the page's own code at each navigation, so the bridge is there
  // again after every goto below. The bytes are spread into a plain list of numbers, the form
  // alPapel takes.
  await page.addInitScript(`window.tavrixCaja = {
    esCaja: true,
    certificadoQz: async () => '',
    firmarQz: async () => '',
    impresoras: async () => ['EPSON'],
    imprimir: (destino, datos) => alPapel([...datos]),
  }`)
  const caja = await restaurante.atender(page, 'admin')
  const aviso = (texto: string) => expect(caja.aviso(texto)).toBeVisible()

  await page.goto(`${restaurante.sitio}/pos/configuracion?tab=ticket`)
  await caja.boton('80 mm').click()
  await page.getByLabel('RFC').fill('abc 123')
  await caja.boton('Desglosado').click()
  await expect(page.getByRole('region', { name: 'Vista previa del ticket' })).toContainText('RFC: ABC123')
  await caja.boton('Imprimir prueba').click()
  await aviso('Elige la impresora de tickets en Caja, al cobrar una cuenta, y vuelve a probar')
  await caja.boton('Guardar').click()
  await aviso('Ticket guardado: los siguientes tickets salen así')

  // Somebody else writes the number down while this page stands open: saved from here, it must not go again.
  const contact = { phone: '5512345678' }
  await restaurante.backend.from('companies').update({ contact }).eq('id', restaurante.empresa).throwOnError()
  await caja.boton(/^Marca/).click()
  await expect(page.getByRole('textbox', { name: 'Teléfono' })).toHaveValue(contact.phone)
  await page.getByRole('textbox', { name: 'Principal', exact: true }).fill('#0f766e')
  await caja.boton('Guardar marca').click()
  await aviso('Marca guardada')

  await page.goto(`${restaurante.sitio}/pos/caja`)
  await caja.abrir(500)
  await restaurante.pedirEnOtroEquipo('mesa')
  await caja.abrirCuenta(/^Mesa 5/)
  await page.getByRole('combobox', { name: 'Impresora de tickets' }).click()
  await page.getByRole('option', { name: 'EPSON' }).click()
  await caja.boton('Térmica').click()
  // Printing crosses from the page to the test in its own time, so the count is polled. The trial
  // print had no printer chosen and left nothing here.
  await expect.poll(() => papel.length).toBe(1)
  expect(papel[0]).toContain(`${'-'.repeat(48)}\n`)
  // The price of 116 includes tax: 116 / 1.16 = 100. The s flag lets the dot run across line ends,
  // so other lines may stand between the two.
  expect(papel[0]).toMatch(/RFC: ABC123\n.*Base sin IVA +\$100\.00\n/s)
})
