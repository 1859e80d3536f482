/*
 * Checks that nothing slips under a finger when the page changes by itself. Each change is wrapped
 * in a measurement: the pressable places are noted, the change happens and is waited for, and the
 * same places are looked at again. The till goes through a lost line, a new order and a cancelled
 * one, the kitchen's screen through a lost line.
 */
import { expect, type Page, test } from '@playwright/test'
import { abrirConMenu } from './apoyo/caja.ts'
import { abrirExpedidor } from './apoyo/cocina.ts'

// An upright tablet's width, at which the till's header has no room to spare.
test.use({ serviceWorkers: 'allow', viewport: { width: 768, height: 1024 }, hasTouch: true })

/** Does something, and expects that afterwards every finger on its way still meets what it set out for. */
async function sinMoverNada(page: Page, hacer: () => Promise<unknown>): Promise<void> {
  // What is still arriving finds its place first.
  await page.waitForTimeout(800)
  // Notes the middle of whatever can be pressed, leaving out what is covered or off the screen.
  // Later the same points are tested: each must hit the very same element, or nothing if that
  // element is gone, inert or disabled. A replacement with the same name counts as moved. The
  // function waits on globalThis for the second call, so a page load in between would lose it.
  await page.evaluate(`
    globalThis.movidos = (() => {
      const SE_PULSA = 'button, a, label, input'
      const nombre = (cual) => (cual.ariaLabel || cual.innerText || cual.title).trim().split('\\n')[0]
      const en = (lugar) => document.elementFromPoint(...lugar)?.closest(SE_PULSA)
      const lugares = [...document.querySelectorAll(SE_PULSA)].flatMap((cual) => {
        const { left, top, width, height } = cual.getBoundingClientRect()
        const lugar = [left + width / 2, top + height / 2]
        return en(lugar) === cual ? [{ cual, lugar, antes: nombre(cual) }] : []
      })
      return () => lugares.flatMap(({ cual, lugar, antes }) => {
        const ahora = en(lugar)
        const sePulsa = cual.isConnected && !cual.closest('[inert], [aria-disabled=true]')
        return ahora === cual || (!ahora && !sePulsa) ? [] : [antes + ' → ' + (ahora ? nombre(ahora) : 'nothing')]
      })
    })()
    undefined`)
  await hacer()
  await page.waitForTimeout(300)
  // Each entry reads "before → after", so a failure names the buttons that changed places.
  expect(await page.evaluate('movidos()')).toEqual([])
}

async function perderLaLinea(page: Page, seNota: RegExp): Promise<void> {
  const letrero = page.getByText(seNota).first()
  // Losing the line and getting it back are measured apart, since the notice can push things both
  // when it comes and when it goes.
  await sinMoverNada(page, async () => {
    await page.context().setOffline(true)
    await expect(letrero).toBeVisible()
  })
  await sinMoverNada(page, async () => {
    await page.context().setOffline(false)
    await expect(letrero).toBeHidden()
  })
}

test('nothing moves under a finger while the line drops, and others order and charge', async ({
  page,
  browser,
}) => {
  const restaurante = await abrirConMenu({ Torta: 180 })
  const { backend, empresa, sucursal, atenderConCopia, pedirEnOtroEquipo } = restaurante
  // As long as names are.
  await backend.from('companies').update({ name: 'Taquería El Buen Sabor' }).eq('id', empresa).throwOnError()
  await backend.from('branches').update({ name: 'Centro Histórico' }).eq('id', sucursal).throwOnError()
  await pedirEnOtroEquipo('mesa')
  await pedirEnOtroEquipo('para_llevar')
  const caja = await atenderConCopia(page, 'cajero')
  await caja.abrir(500)
  await expect(caja.boton('Todas (2)')).toBeVisible()
  await perderLaLinea(page, /Sin internet desde/)

  await caja.boton('Todas (2)').tap()
  await sinMoverNada(page, async () => {
    await pedirEnOtroEquipo('para_llevar')
    await expect(caja.boton('Todos 3')).toBeVisible()
  })
  await sinMoverNada(page, async () => {
    // Of the three orders just the one at a table is cancelled, which brings the count from 3 back
    // to 2.
    await backend
      .from('orders')
      .update({ status: 'cancelado' })
      .eq('branch_id', sucursal)
      .not('table_id', 'is', null)
      .throwOnError()
    await expect(caja.boton('Todos 2')).toBeVisible()
  })

  await perderLaLinea(await abrirExpedidor(browser, restaurante), /Sin conexión, reintentando/)
})
