/*
 * Fills a destination folder with a `package.json` and a `desktop` folder of bundled scripts,
 * copied screens and an icon. The old `desktop` folder is cleared first, then the independent
 * outputs are written at the same time.
 */
import { cp, mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { enUnGuion } from './enUnGuion.ts'
import { versionDelInstalador } from './versionDelInstalador.ts'

const DESKTOP = join(import.meta.dirname, '..')

/** Lays the app out as it is installed, all but the client: its scripts, each in one file, and its screens. */
export async function armarApp(destino: string): Promise<void> {
  const guiones = join(destino, 'desktop')
  // Only `desktop` is emptied, so nothing stale stays in it and whatever else lies in `destino` is
  // kept.
  await rm(guiones, { recursive: true, force: true })
  await mkdir(guiones, { recursive: true })
  const escribir = async (archivo: string, entrada: string, formato: 'es' | 'cjs') =>
    writeFile(
      join(guiones, archivo),
      await enUnGuion(join(DESKTOP, entrada), { formato, ajenos: ['electron'] }),
    )
  const paquete = JSON.parse(await readFile(join(DESKTOP, 'package.json'), 'utf8'))
  // Taken from the build time, and spread last below so that it replaces any version in
  // `package.json`: 2 January 2027, 00:05 UTC gives 2027.102.5.
  const version = versionDelInstalador(new Date())
  await Promise.all([
    escribir('main.js', 'cascaron/electron/main.ts', 'es'),
    escribir('puente.cjs', 'puente/precargaElectron.ts', 'cjs'),
    cp(join(DESKTOP, 'setup'), join(guiones, 'setup'), { recursive: true }),
    cp(join(DESKTOP, 'sin-conexion'), join(guiones, 'sin-conexion'), { recursive: true }),
    writeFile(join(destino, 'package.json'), JSON.stringify({ ...paquete, version })),
    sharp(join(DESKTOP, '..', 'public', 'favicon.svg'), { density: 576 })
      .resize(512)
      .toFile(join(guiones, 'icono.png')),
  ])
}
