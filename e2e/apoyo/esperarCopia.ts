import type { Page } from '@playwright/test'

/** Waits, on one of the staff's pages, until the device keeps all that their screens need without network. */
export async function esperarCopia(page: Page): Promise<void> {
  await page.evaluate('navigator.serviceWorker.ready.then(() => {})')
}
