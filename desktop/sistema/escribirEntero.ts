import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'

/**
 * Writes a file that a power cut leaves either as it was or as it should be. Only its owner may read it. Two
 * registers may run on one folder, so each writes beside it under a name of its own.
 */
export function escribirEntero(ruta: string, texto: string): void {
  const parte = `${ruta}.${process.pid}.parte`
  mkdirSync(dirname(ruta), { recursive: true })
  try {
    writeFileSync(parte, texto, { mode: 0o600, flush: true })
    renameSync(parte, ruta)
  } catch (causa) {
    rmSync(parte, { force: true })
    throw causa
  }
}
