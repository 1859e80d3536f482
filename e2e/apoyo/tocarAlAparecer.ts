import type { Page } from '@playwright/test'

/**
 * Presses a button in the moment in which the page shows it, as the second half of a double tap does. From here a tap
 * may reach a busy machine so late that it counts as one of its own. Gives the way to wait for it.
 */
export async function tocarAlAparecer(page: Page, nombre: RegExp): Promise<() => Promise<unknown>> {
  await page.evaluate(`
    globalThis.tocado = new Promise((listo) => {
      new MutationObserver((_, vigia) => {
        const boton = [...document.querySelectorAll('button')].find((uno) => ${nombre}.test(uno.textContent))
        if (!boton) return
        vigia.disconnect()
        boton.click()
        listo()
      }).observe(document.body, { subtree: true, childList: true, characterData: true })
    })
    undefined`)
  return () => page.evaluate('tocado')
}
