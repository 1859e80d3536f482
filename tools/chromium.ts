import { spawnSync } from 'node:child_process'
import { accessSync, constants } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from '@playwright/test'

const nombres = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

/**
 * The browser that the journeys run in: the one in CHROMIUM, one on the path, or the one of the test library.
 * Where there is none, one is installed. Null when that does not work either.
 */
export function encontrarOInstalarChromium(): string | null {
  const presente = encontrarChromium()
  if (presente) return presente
  console.log('Installing a browser for the journeys (once) …')
  const esRaiz = process.getuid?.() === 0
  if (esRaiz && ejecuta('apt-get', ['--version'])) {
    ejecuta('apt-get', ['update'])
    ejecuta('apt-get', ['install', '--yes', '--no-install-recommends', 'chromium'])
  }
  const delSistema = encontrarChromium()
  if (delSistema) return delSistema
  ejecuta(process.execPath, [join('node_modules', 'playwright', 'cli.js'), 'install', 'chromium'])
  return encontrarChromium()
}

export function encontrarChromium(): string | null {
  const enCamino = (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((carpeta) => nombres.map((nombre) => join(carpeta, nombre)))
  return [process.env.CHROMIUM, ...enCamino, chromium.executablePath()].find(esEjecutable) ?? null
}

function esEjecutable(ruta: string | undefined): ruta is string {
  if (!ruta) return false
  try {
    accessSync(ruta, constants.X_OK)
    return true
  } catch {
    return false
  }
}

function ejecuta(programa: string, argumentos: readonly string[]): boolean {
  const entorno = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  return spawnSync(programa, argumentos, { stdio: 'ignore', env: entorno }).status === 0
}
