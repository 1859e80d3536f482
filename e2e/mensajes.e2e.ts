/*
 * Provokes a notice on a phone-sized screen by opening the till with a negative amount, then asks
 * the browser which element a touch would reach at the notice's middle and at its close button.
 * The till is opened properly at the end, which shows that the refused attempt blocked nothing.
 */
import { expect, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'

test.use({ viewport: { width: 390, height: 844 } })

test('a message is in nobody’s way but for its buttons, and goes though the pointer rests there', async ({
  page,
}) => {
  const { atender } = await abrirConMenu({ Taco: 27 })
  const { abrir, aviso, boton, dialogo } = await atender(page, 'cajero')
  await page.getByLabel('Fondo Inicial').fill('-5')
  await dialogo('Apertura de Caja').getByRole('button', { name: 'Abrir Caja' }).click()
  const mensaje = aviso('Ingresa un monto válido')
  await expect(mensaje).toBeVisible()

  const lugarDe = async (que: typeof mensaje) => {
    const { x, y, width, height } = (await que.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 }
    // The middle of the box: a left edge at 15 and a width of 360 give 15 + 180 = 195.
    return { x: x + width / 2, y: y + height / 2 }
  }
  const tocaElMensaje = ({ x, y }: { x: number; y: number }) =>
    page.evaluate(`Boolean(document.elementFromPoint(${x}, ${y})?.closest('[data-sonner-toaster]'))`)
  const cierre = mensaje.getByRole('button', { name: 'Cerrar aviso' })
  // Polled, because the place is measured afresh on each try and the notice may still be moving
  // in.
  await expect.poll(async () => tocaElMensaje(await lugarDe(cierre))).toBe(true)
  expect(await tocaElMensaje(await lugarDe(mensaje))).toBe(false)
  await cierre.hover()
  await expect(mensaje).toBeHidden()

  await abrir(500)
  await expect(boton('Retiro')).toBeVisible()
})
