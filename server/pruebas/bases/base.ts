import { randomBytes } from 'node:crypto'
import { cp } from 'node:fs/promises'
import type { Destino } from '../../database/conexion.ts'
import { entrarAlCluster } from './cluster.ts'
import { buscarPlantilla } from './plantilla.ts'

export interface BasePrestada {
  readonly destino: Destino
  devolver(): Promise<void>
}

/**
 * A fresh database with a project's migrations. With its seed, `carpetaDatos` gets the keys and files that belong
 * to it.
 */
export async function prestarBase(carpetaSupabase: string, carpetaDatos?: string): Promise<BasePrestada> {
  const cluster = await entrarAlCluster()
  const { cliente, destinoDe } = cluster
  try {
    const plantilla = await buscarPlantilla(cluster, carpetaSupabase, carpetaDatos !== undefined)
    if (carpetaDatos && plantilla.carpetaDatos)
      await cp(plantilla.carpetaDatos, carpetaDatos, { recursive: true })
    const nombre = `prueba_${randomBytes(6).toString('hex')}`
    await cliente.query(`create database ${nombre} template ${plantilla.nombre}`)
    return {
      destino: destinoDe(nombre),
      async devolver() {
        await cliente.query(`drop database ${nombre} with (force)`)
        await cliente.end()
      },
    }
  } catch (causa) {
    await cliente.end()
    throw causa
  }
}
