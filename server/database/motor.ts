import { fsyncSync } from 'node:fs'
import { access, rename, rm } from 'node:fs/promises'
import { PGlite } from '@electric-sql/pglite'
import { pg_trgm } from '@electric-sql/pglite/contrib/pg_trgm'
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto'
import { unaccent } from '@electric-sql/pglite/contrib/unaccent'

/** The database folder is there, but no database comes out of it. Nothing in it was changed. */
export class ErrorDeBaseDanada extends Error {}

const extensiones = { pgcrypto, pg_trgm, unaccent }

export async function abrirMotor(carpeta: string): Promise<PGlite> {
  if (carpeta.startsWith('memory://')) return PGlite.create(carpeta, { extensions: extensiones })
  if (!(await existe(carpeta))) await crear(carpeta)
  try {
    const motor = await PGlite.create(carpeta, {
      extensions: extensiones,
      startParams: [
        ...PGlite.defaultStartParams.filter((parametro) => parametro !== '-F'),
        '-c',
        'wal_sync_method=fsync',
      ],
    })
    escribirHastaElDisco(motor)
    return motor
  } catch (causa) {
    throw new ErrorDeBaseDanada(causa instanceof Error ? causa.message : String(causa), { cause: causa })
  }
}

/** Made beside its place and moved there when whole, so that an interrupted first start leaves no half database. */
async function crear(carpeta: string): Promise<void> {
  const taller = `${carpeta}.nueva`
  await rm(taller, { recursive: true, force: true })
  const motor = await PGlite.create(taller, { extensions: extensiones })
  await motor.close()
  await rename(taller, carpeta)
}

/** The engine's view of the file system, as far as it is used here. */
interface SistemaDeArchivos {
  lookupPath(ruta: string): { node: { stream_ops: { fsync?: (archivo: { nfd: number }) => number } } }
}

const errorDeEntradaYSalida = 29

/**
 * PostgreSQL waits for the disk before it calls a transaction stored; the file system that the engine comes with
 * answers without having asked the disk. With this, what was answered as stored survives a power cut.
 */
function escribirHastaElDisco(motor: PGlite): void {
  const { FS } = (motor as unknown as { Module: { FS: SistemaDeArchivos } }).Module
  FS.lookupPath('/pglite/data/PG_VERSION').node.stream_ops.fsync = ({ nfd }) => {
    try {
      fsyncSync(nfd)
      return 0
    } catch {
      return errorDeEntradaYSalida
    }
  }
}

function existe(ruta: string): Promise<boolean> {
  return access(ruta).then(
    () => true,
    () => false,
  )
}
