import { appendFile, chown, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { somosRoot } from './motor/cuenta.ts'

/** Another server works with this folder: two would destroy each other's database. */
export class ErrorDeCarpetaEnUso extends Error {}

/** What SQLite calls a file that somebody else has locked. */
const ocupada = 5

/**
 * Keeps a data folder for this process. SQLite lends the one kind of lock that the system itself takes back from a
 * holder who was killed. It lies in the folder, so that everybody meets it who gets there, by whatever name.
 */
export async function cerrarCarpeta(carpeta: string): Promise<() => void> {
  const archivo = join(carpeta, 'cerradura')
  try {
    const cerradura = new DatabaseSync(archivo, { timeout: 0 })
    // The write, which is never kept, fails on a file that is only open to be read: its lock would keep nobody out.
    cerradura.exec('pragma journal_mode = memory; begin exclusive; pragma user_version = 1')
    if (somosRoot()) {
      const { uid, gid } = await stat(carpeta)
      await chown(archivo, uid, gid)
    }
    return () => cerradura.close()
  } catch (causa) {
    if (Object(causa).errcode === ocupada) throw new ErrorDeCarpetaEnUso(carpeta)
    // The system says better than SQLite what is wrong with the folder.
    await appendFile(archivo, '')
    throw causa
  }
}
