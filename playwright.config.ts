import { copyFileSync, existsSync, mkdirSync, rmSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { defineConfig } from '@playwright/test'

const puerto = 4100

// The journeys have a database of their own, made anew for each run, under the keys that the client is built with.
// Workers load this file again: the variable tells them that the folder is in use already.
const datos = resolve('node_modules/.cache/tavrix-recorridos')
if (!process.env.DATOS_DE_RECORRIDOS) {
  process.env.DATOS_DE_RECORRIDOS = datos
  rmSync(datos, { recursive: true, force: true })
  mkdirSync(datos, { recursive: true })
  const claves = join(process.env.DATOS ?? '.datos', 'claves.json')
  if (existsSync(claves)) copyFileSync(claves, join(datos, 'claves.json'))
}

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.e2e.ts',
  timeout: 60_000,
  expect: { timeout: 10_000 },
  fullyParallel: true,
  workers: 4,
  use: {
    baseURL: `http://demo.localhost:${puerto}`,
    locale: 'es-MX',
    timezoneId: 'America/Mexico_City',
    trace: 'retain-on-failure',
    launchOptions: {
      executablePath: process.env.CHROMIUM,
      args: [
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
        '--disable-quic',
        // The journeys reach this machine and nothing else: no web fonts, no maps.
        '--host-resolver-rules=MAP * ~NOTFOUND , EXCLUDE 127.0.0.1 , EXCLUDE localhost , EXCLUDE *.localhost',
      ],
    },
  },
  webServer: {
    command: `"${process.execPath}" tools/servir.ts`,
    url: `http://127.0.0.1:${puerto}/healthz`,
    env: { PUERTO: String(puerto), DATOS: datos },
    timeout: 120_000,
  },
})
