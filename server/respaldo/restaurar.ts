import { existsSync } from 'node:fs'
import { mkdir, readFile, rename, rm, rmdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { Ajustes } from '../ajustes.ts'
import { BaseDatos } from '../database/base.ts'
import type { Destino } from '../database/conexion.ts'
import { ErrorDeOtraVersion, migrarHasta } from '../database/migraciones.ts'
import { Motor } from '../database/motor/motor.ts'
import { copiarArchivos } from './copiarArchivos.ts'
import { leerTablas, llenarBase } from './copiarBase.ts'
import { ErrorDeRespaldo } from './ErrorDeRespaldo.ts'
import { MANIFIESTO, type Respaldo } from './respaldar.ts'

/** Makes an installation from a copy, in a folder and a database that hold none yet. It is there whole or not at all. */
export async function restaurar(ajustes: Ajustes, copia: string): Promise<void> {
  const { carpetaDatos, baseAjena } = ajustes
  const texto = await readFile(join(copia, MANIFIESTO), 'utf8').catch(() => {
    throw new ErrorDeRespaldo(`${copia} is no copy that npm run respaldo has made.`)
  })
  if (existsSync(carpetaDatos)) {
    await rmdir(carpetaDatos).catch(() => {
      throw new ErrorDeRespaldo(
        `${carpetaDatos} is not empty, and stays as it is. End its server and give the folder another name first.`,
      )
    })
  }
  const respaldo: Respaldo = JSON.parse(texto)
  const taller = `${carpetaDatos}.nuevos`
  await rm(taller, { recursive: true, force: true })
  try {
    await mkdir(taller, { recursive: true, mode: 0o700 })
    await copiarArchivos(copia, taller)
    if (baseAjena) await llenar(baseAjena, ajustes, copia, respaldo)
    else {
      const motor = await Motor.abrir(join(taller, 'base'))
      await llenar(motor.destino, ajustes, copia, respaldo).finally(() => motor.cerrar())
    }
    await rename(taller, carpetaDatos)
  } finally {
    await rm(taller, { recursive: true, force: true })
  }
}

async function llenar(
  destino: Destino,
  { carpetaSupabase }: Ajustes,
  copia: string,
  respaldo: Respaldo,
): Promise<void> {
  const base = await BaseDatos.abrir(destino)
  try {
    // Another program's tables would be emptied with ours.
    if ((await leerTablas(base)).length > 0) {
      throw new ErrorDeRespaldo('The database in BASE_DE_DATOS is not empty. Name a new one.')
    }
    await base.transaccion(async (tx) => {
      await migrarHasta(tx, carpetaSupabase, new Map(Object.entries(respaldo.guiones)))
      await llenarBase(tx, join(copia, 'base'), respaldo)
    })
    // Nothing is known yet of tables that were filled in one go: the first questions would take the long way.
    await base.ejecutar('analyze')
  } catch (causa) {
    if (!(causa instanceof ErrorDeOtraVersion)) throw causa
    throw new ErrorDeRespaldo(
      `The copy was made by another version of Tavrix (${causa.message}). Take that one: git checkout ${respaldo.version}`,
    )
  } finally {
    await base.cerrar()
  }
}
