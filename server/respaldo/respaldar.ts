import { mkdir, readdir, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Ajustes } from '../ajustes.ts'
import { leerAplicadas } from '../database/migraciones.ts'
import { abrirBaseDe } from './abrirBaseDe.ts'
import { copiarArchivos } from './copiarArchivos.ts'
import { type ContenidoDeBase, copiarBase } from './copiarBase.ts'

/** What a copy tells of itself, in `respaldo.json`; without that file it is none. */
export interface Respaldo extends ContenidoDeBase {
  /** The version of the program that made it, as the history of its sources names it. */
  readonly version: string
  readonly guiones: Readonly<Record<string, string>>
}

export const MANIFIESTO = 'respaldo.json'

/** How many copies stay however old they are, and for how long all others do. */
const ULTIMAS = 14
const DIAS = 30

/**
 * Copies a whole installation into a new folder, named after the moment, while its restaurants sell. Old copies go, so that
 * one that is made every night does not fill the disk.
 */
export async function respaldar(
  ajustes: Ajustes,
  carpeta: string,
  version: string,
  ahora = new Date(),
): Promise<string> {
  await using abierta = await abrirBaseDe(ajustes)
  const destino = join(carpeta, nombreDe(ahora))
  const taller = `${destino}.parte`
  try {
    await mkdir(taller, { recursive: true, mode: 0o700 })
    // Once before the rows and once after them: a photo may be replaced, and another one come, in between.
    await copiarArchivos(ajustes.carpetaDatos, taller)
    const guiones = await abierta.base.transaccion(leerAplicadas)
    const contenido = await copiarBase(abierta.base, join(taller, 'base'))
    await copiarArchivos(ajustes.carpetaDatos, taller)
    const respaldo: Respaldo = { version, guiones: Object.fromEntries(guiones), ...contenido }
    await writeFile(join(taller, MANIFIESTO), JSON.stringify(respaldo, null, 2))
    await rename(taller, destino)
  } catch (causa) {
    await rm(taller, { recursive: true, force: true })
    throw causa
  }
  await quitarViejas(carpeta, ahora)
  return destino
}

/** The moment as copies are named after it. */
export const nombreDe = (momento: Date): string =>
  momento.toISOString().slice(0, 19).replace('T', '_').replaceAll(':', '')

/** The newest stay whatever the clock says: it may have been ahead. */
async function quitarViejas(carpeta: string, ahora: Date): Promise<void> {
  const limite = nombreDe(new Date(ahora.getTime() - DIAS * 86_400_000))
  const copias = (await readdir(carpeta)).filter((nombre) => /^\d{4}-\d\d-\d\d_\d{6}$/.test(nombre)).sort()
  for (const nombre of copias.slice(0, -ULTIMAS)) {
    if (nombre < limite) await rm(join(carpeta, nombre), { recursive: true })
  }
}
