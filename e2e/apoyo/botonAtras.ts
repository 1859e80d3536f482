import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Page, test } from '@playwright/test'

/**
 * A phone with the browser's own back button. It passes over entries that a page has added untouched, which `page.goBack`
 * does not; only extensions can press it. Every look at the page counts as a touch.
 */
export async function conBotonAtras(
  tarea: (page: Page, pulsarAtras: () => Promise<void>) => Promise<void>,
): Promise<void> {
  const { launchOptions, locale, timezoneId } = test.info().project.use
  const extension = join(import.meta.dirname, 'extension')
  const perfil = await mkdtemp(join(tmpdir(), 'tavrix-atras-'))
  const navegador = await chromium.launchPersistentContext(perfil, {
    ...launchOptions,
    locale,
    timezoneId,
    viewport: { width: 390, height: 844 },
    ignoreDefaultArgs: ['--disable-extensions'],
    args: [
      ...(launchOptions?.args ?? []),
      `--load-extension=${extension}`,
      `--disable-extensions-except=${extension}`,
    ],
  })
  try {
    const boton = navegador.serviceWorkers()[0] ?? (await navegador.waitForEvent('serviceworker'))
    const page = navegador.pages()[0] ?? (await navegador.newPage())
    await tarea(page, () => boton.evaluate('volver()'))
  } finally {
    await navegador.close()
    await rm(perfil, { recursive: true, force: true })
  }
}
