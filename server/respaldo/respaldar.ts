import { lstat, mkdir, readdir, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Ajustes } from '../ajustes.ts'
import { leerAplicadas } from '../database/migraciones.ts'
import { quedaLugar, RESERVA_BYTES } from '../disco.ts'
import { abrirBaseDe } from './abrirBaseDe.ts'
import { copiarArchivos } from './copiarArchivos.ts'
import { type ContenidoDeBase, copiarBase } from './copiarBase.ts'

/** What a copy tells of itself, in `respaldo.json`; without that file it is none. */
export interface Respaldo extends ContenidoDeBase {
  /** The version of the program that served these data, as the history of its sources names it. */
  readonly version: string
  readonly guiones: Readonly<Record<string, string>>
}

export const MANIFIESTO = 'respaldo.json'

/** How many copies stay however old they are, and for how long all others do. */
const ULTIMAS = 14
const DIAS = 30
/** How many stay where the disk has no room for another one: there would never be a new one again. */
const MINIMAS = 3
/** After how long a copy that is still being made was killed. */
const HORAS_DE_COPIA = 12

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
  await mkdir(carpeta, { recursive: true, mode: 0o700 })
  await quitarViejas(carpeta, ahora)
  await hacerLugar(carpeta)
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

const leerCopias = async (carpeta: string): Promise<string[]> =>
  (await readdir(carpeta)).filter((nombre) => /^\d{4}-\d\d-\d\d_\d{6}$/.test(nombre)).sort()

/** The newest stay whatever the clock says: it may have been ahead. */
async function quitarViejas(carpeta: string, ahora: Date): Promise<void> {
  const hace = (horas: number) => nombreDe(new Date(ahora.getTime() - horas * 3_600_000))
  const vencidas = (await leerCopias(carpeta)).slice(0, -ULTIMAS).filter((nombre) => nombre < hace(DIAS * 24))
  const muertas = (await readdir(carpeta)).filter(
    (nombre) => /^\d{4}-\d\d-\d\d_\d{6}\.parte$/.test(nombre) && nombre < hace(HORAS_DE_COPIA),
  )
  for (const nombre of [...vencidas, ...muertas]) await rm(join(carpeta, nombre), { recursive: true })
}

/** Lets the oldest copies go until there is room for one twice as large as the last. */
async function hacerLugar(carpeta: string): Promise<void> {
  const copias = await leerCopias(carpeta)
  const ultima = copias.at(-1)
  if (!ultima) return
  const hacenFalta = RESERVA_BYTES + 100_000_000 + 2 * (await pesar(join(carpeta, ultima)))
  while (copias.length > MINIMAS && !(await quedaLugar(carpeta, hacenFalta))) {
    await rm(join(carpeta, copias.shift() ?? ''), { recursive: true })
  }
}

/** What a copy takes of the disk. Most of its files are second names for what is there anyway. */
async function pesar(copia: string): Promise<number> {
  let bytes = 0
  for (const nombre of await readdir(copia, { recursive: true })) {
    const { nlink, size } = await lstat(join(copia, nombre))
    if (nlink === 1) bytes += size
  }
  return bytes
}
