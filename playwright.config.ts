import { mkdtempSync } from 'node:fs'
import { availableParallelism, tmpdir } from 'node:os'
import { join } from 'node:path'
import { defineConfig } from '@playwright/test'
import { puertoLibre } from './server/puertoLibre.ts'
import { encontrarChromium } from './tools/chromium.ts'

// Each run has a server, data and traces of its own, so that several can run side by side. Workers load this file again:
// the variables tell them what the run has chosen.
process.env.DATOS_DE_RECORRIDOS ??= mkdtempSync(join(tmpdir(), 'tavrix-recorridos-'))
process.env.PUERTO_DE_RECORRIDOS ??= String(await puertoLibre())
process.env.CHROMIUM = encontrarChromium() ?? ''
const puerto = process.env.PUERTO_DE_RECORRIDOS

export default defineConfig({
  testDir: 'e2e',
  outputDir: `test-results/${puerto}`,
  testMatch: '**/*.e2e.ts',
  // Only what is broken takes so long: a busy machine needs twelve seconds for a till that is opened anew.
  timeout: 180_000,
  expect: { timeout: 30_000 },
  fullyParallel: true,
  // A journey that fails once is named as flaky in the report. It should not keep a whole day's work from landing.
  retries: process.env.CI ? 1 : 0,
  // Each has a browser or two, and these keep each other waiting where they share a core.
  workers: Math.min(6, availableParallelism()),
  use: {
    // A click on what never comes says so at once, not when the whole journey's time has run out.
    actionTimeout: 30_000,
    baseURL: `http://demo.localhost:${puerto}`,
    locale: 'es-MX',
    timezoneId: 'America/Mexico_City',
    // Pictures of every frame would cost a quarter of the whole run; the trace shows each step's page without them.
    trace: { mode: 'retain-on-failure', screenshots: false },
    screenshot: 'only-on-failure',
    // Each new browser would copy and compile the whole client. Journeys that lose the network allow it.
    serviceWorkers: 'block',
    launchOptions: {
      ...(process.env.CHROMIUM && { executablePath: process.env.CHROMIUM }),
      args: [
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
        '--disable-quic',
        // A camera that shows a moving test picture, and is allowed without a question.
        '--use-fake-device-for-media-stream',
        '--use-fake-ui-for-media-stream',
        // The journeys reach this machine and nothing else: no web fonts, no maps.
        '--host-resolver-rules=MAP * ~NOTFOUND , EXCLUDE 127.0.0.1 , EXCLUDE localhost , EXCLUDE *.localhost',
      ],
    },
  },
  webServer: {
    command: `"${process.execPath}" --disable-warning=ExperimentalWarning server/pruebas/recorridos.ts`,
    url: `http://127.0.0.1:${puerto}/healthz`,
    env: { PUERTO: puerto },
    timeout: 120_000,
    gracefulShutdown: { signal: 'SIGTERM', timeout: 10_000 },
  },
})
