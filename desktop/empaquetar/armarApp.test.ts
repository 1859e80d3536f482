/*
 * Builds the app into a temporary folder, starts its main script in a separate Node process with
 * `ELECTRON` loaded first, and judges it by what it prints. The build gets one root domain and the
 * running process another, so the output shows which of them counts.
 */
import { spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { armarApp } from './armarApp.ts'

const ELECTRON = new URL('../pruebas/electron.ts', import.meta.url).href

test('the app starts as it is installed, and takes no update that somebody else has made', async () => {
  const carpeta = mkdtempSync(join(tmpdir(), 'tavrix-app-'))
  // Set before `armarApp`, because `enUnGuion` writes this value into the script while building.
  vi.stubEnv('VITE_DOMINIO_RAIZ', 'Comal.test')
  onTestFinished(() => void vi.unstubAllEnvs())
  await armarApp(join(carpeta, 'app'))
  writeFileSync(join(carpeta, 'app-update.yml'), '{ publisherName: [Tavrix], updaterCacheDirName: cache }')
  const { version } = JSON.parse(readFileSync(join(carpeta, 'app', 'package.json'), 'utf8'))
  expect(version).toMatch(/^20\d\d\.\d+\.\d+$/)
  const proceso = spawn(
    process.execPath,
    ['--import', ELECTRON, join(carpeta, 'app', 'desktop', 'main.js')],
    { cwd: carpeta, env: { ...process.env, LOCALAPPDATA: carpeta, VITE_DOMINIO_RAIZ: 'malo.test' } },
  )
  try {
    const dicho = await new Promise<string>((resolver) => {
      let texto = ''
      const escuchar = (trozo: Buffer) => {
        texto += trozo
        // Output arrives in pieces, so the pattern waits for the line break that ends the update
        // message.
        if (/\[caja\] Actualización.*\n/.test(texto)) resolver(texto)
      }
      proceso.stdout.on('data', escuchar)
      proceso.stderr.on('data', escuchar)
      // A process that ends early also settles the promise, and the expectations then fail on the
      // text printed so far.
      proceso.on('exit', () => resolver(texto))
    })
    expect(dicho).toContain(`shows ${join(carpeta, 'app', 'desktop', 'setup', 'index.html')}`)
    // The platform that it was built for, whatever the computer says.
    expect(dicho).toContain('asks comal.test')
    expect(dicho).toMatch(/\[caja\] Actualización: New version 9\.9\.9 is not signed/)
  } finally {
    // The process is stopped before its folder goes; the retries cover files it still holds for a
    // moment.
    proceso.kill()
    rmSync(carpeta, { recursive: true, maxRetries: 5 })
  }
}, 30_000)
