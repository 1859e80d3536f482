import { existsSync } from 'node:fs'
import { copyFile, mkdir, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Ajustes } from '../server/ajustes.ts'
import { ErrorDeOtraVersion } from '../server/database/migraciones.ts'
import { leerSellados } from './leerSellados.ts'

/** Stands in the folders that `npm run dev` has made: nobody misses what is in them. */
const marca = 'de-desarrollo'

/**
 * Opens the data folder. One that was made with an earlier text of the draft opens for nobody any more, and is made anew;
 * if it may hold somebody's work, the old one stays beside it.
 */
export async function abrirRehaciendo<T>(
  { baseAjena, carpetaDatos }: Ajustes,
  abrir: () => Promise<T>,
): Promise<T> {
  const marcar = async () => {
    await mkdir(carpetaDatos, { recursive: true })
    await writeFile(join(carpetaDatos, marca), '')
  }
  if (!baseAjena && !existsSync(join(carpetaDatos, 'base'))) await marcar()
  try {
    return await abrir()
  } catch (causa) {
    if (baseAjena || !esDeUnBorrador(causa)) throw causa
    const apartada = `${carpetaDatos}-${Date.now()}`
    await rename(carpetaDatos, apartada)
    await marcar()
    // The demo accounts keep their password.
    await copyFile(join(apartada, 'claves.json'), join(carpetaDatos, 'claves.json'))
    if (existsSync(join(apartada, marca))) {
      await rm(apartada, { recursive: true })
      console.log('The draft of the next migration has changed: the data is made anew.')
    } else {
      console.log(
        `The draft of the next migration has changed: the data begins anew, and what there was is in ${apartada}`,
      )
    }
    return abrir()
  }
}

/** Whether nothing keeps the data from opening but scripts that were never released. */
function esDeUnBorrador(causa: unknown): boolean {
  if (!(causa instanceof ErrorDeOtraVersion)) return false
  const publicadas = Object.values(leerSellados())
  // Data from before hashes were kept has empty ones, and is somebody's.
  return causa.huellas.every((huella) => huella !== '' && !publicadas.includes(huella))
}
