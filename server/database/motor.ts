import { fsyncSync } from 'node:fs'
import { access, chmod, rename, rm } from 'node:fs/promises'
import { PGlite } from '@electric-sql/pglite'
import { pg_trgm } from '@electric-sql/pglite/contrib/pg_trgm'
import { pgcrypto } from '@electric-sql/pglite/contrib/pgcrypto'
import { unaccent } from '@electric-sql/pglite/contrib/unaccent'
import { ErrorDeBaseDanada } from './errores.ts'

const extensiones = { pgcrypto, pg_trgm, unaccent }

/** `alRomperse` hears of a failure inside the engine itself, which knows no way back from it. */
export async function abrirMotor(carpeta: string, alRomperse: (causa: unknown) => void): Promise<PGlite> {
  if (carpeta.startsWith('memory://')) return PGlite.create(carpeta, { extensions: extensiones })
  if (!(await existe(carpeta))) await crear(carpeta)
  // The engine would make a new database on top of what is left of this one.
  if (!(await existe(`${carpeta}/PG_VERSION`))) throw new ErrorDeBaseDanada('PG_VERSION is missing')
  try {
    const motor = await PGlite.create(carpeta, {
      extensions: extensiones,
      startParams: [
        ...PGlite.defaultStartParams.filter((parametro) => parametro !== '-F'),
        '-c',
        'wal_sync_method=fsync',
      ],
    })
    const entranas = (motor as unknown as { Module: Entranas }).Module
    escribirHastaElDisco(entranas)
    vigilar(entranas, alRomperse)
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
  // The engine makes files that anybody on the machine may read and write.
  await chmod(taller, 0o700)
  await rename(taller, carpeta)
}

/** The parts of the engine that are exchanged here. */
interface Entranas {
  readonly FS: {
    lookupPath(ruta: string): { node: { stream_ops: { fsync?: (archivo: { nfd: number }) => number } } }
  }
  _PostgresMainLoopOnce(): void
}

const errorDeEntradaYSalida = 29

/**
 * PostgreSQL waits for the disk before it calls a transaction stored; the file system that the engine comes with
 * answers without having asked the disk. With this, what was answered as stored survives a power cut.
 */
function escribirHastaElDisco({ FS }: Entranas): void {
  FS.lookupPath('/pglite/data/PG_VERSION').node.stream_ops.fsync = ({ nfd }) => {
    try {
      fsyncSync(nfd)
      return 0
    } catch {
      return errorDeEntradaYSalida
    }
  }
}

/** PostgreSQL's own way out of a refused statement, as the engine throws it. */
const saltoDeVuelta = 100

/** The library goes on after any exception in the engine, even one that left its memory half changed. */
function vigilar(entranas: Entranas, alRomperse: (causa: unknown) => void): void {
  const atender = entranas._PostgresMainLoopOnce
  entranas._PostgresMainLoopOnce = () => {
    try {
      atender()
    } catch (causa) {
      if ((causa as { status?: number }).status !== saltoDeVuelta) alRomperse(causa)
      throw causa
    }
  }
}

function existe(ruta: string): Promise<boolean> {
  return access(ruta).then(
    () => true,
    () => false,
  )
}
