// As a whole: the hosted service, where nothing of it is used, may not have each of these functions.
import * as archivos from 'node:fs/promises'
import { join } from 'node:path'
import { Rechazo } from './servir.ts'

/** What messages leave free, as uploads do: with a full disk nobody sells any more. */
const RESERVA_BYTES = 500_000_000

/**
 * Leaves a message in a folder of the machine that serves the project, where nobody carries it further. Under the same
 * name it lies there once, as a real service delivers it once under the same key.
 */
export async function dejarEnBuzon(carpeta: string, nombre: string, texto: string): Promise<void> {
  // Some messages hold what opens an account, or is worth money.
  await archivos.mkdir(carpeta, { recursive: true, mode: 0o700 })
  const { blocks, bavail, bsize } = await archivos.statfs(carpeta)
  // Some mounted folders do not tell how large they are.
  if (blocks > 0 && bavail * bsize < RESERVA_BYTES) {
    throw new Rechazo('El servidor ya no tiene espacio para más mensajes.', { estado: 507 })
  }
  await archivos.writeFile(join(carpeta, nombre.replace(/[^\w.@-]/g, '_')), texto, { mode: 0o600 })
}
