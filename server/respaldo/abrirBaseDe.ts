import { existsSync } from 'node:fs'
import { join } from 'node:path'
import type { Ajustes } from '../ajustes.ts'
import { BaseDatos } from '../database/base.ts'
import { cerrarCarpeta } from '../database/cerradura.ts'
import { Motor } from '../database/motor/motor.ts'
import { ErrorDeRespaldo } from './ErrorDeRespaldo.ts'

interface BaseAbierta extends AsyncDisposable {
  readonly base: BaseDatos
}

/** The database of an installation: while its server runs, the same one beside it. */
export async function abrirBaseDe({ baseAjena, carpetaDatos }: Ajustes): Promise<BaseAbierta> {
  const abiertos = new AsyncDisposableStack()
  try {
    const destino = baseAjena ?? (await destinoPropio(carpetaDatos, abiertos))
    const base = await BaseDatos.abrir(destino)
    abiertos.defer(() => base.cerrar())
    return { base, [Symbol.asyncDispose]: () => abiertos.disposeAsync() }
  } catch (causa) {
    await abiertos.disposeAsync()
    throw causa
  }
}

async function destinoPropio(carpetaDatos: string, abiertos: AsyncDisposableStack) {
  const carpeta = join(carpetaDatos, 'base')
  if (!existsSync(carpeta)) {
    throw new ErrorDeRespaldo(
      `There is no database in ${carpetaDatos}. Name the folder in DATOS, or your PostgreSQL server in BASE_DE_DATOS.`,
    )
  }
  const enMarcha = await Motor.enMarcha(carpeta)
  if (enMarcha) {
    abiertos.defer(enMarcha.cerrar)
    return enMarcha.destino
  }
  abiertos.defer(await cerrarCarpeta(carpetaDatos))
  const motor = await Motor.abrir(carpeta)
  abiertos.defer(() => motor.cerrar())
  return motor.destino
}
