import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/**
 * Leaves a message in a folder of the machine that serves the project, where nobody carries it further. Under the same
 * name it lies there once, as a real service delivers it once under the same key.
 */
export async function dejarEnBuzon(carpeta: string, nombre: string, texto: string): Promise<void> {
  // Some messages hold what opens an account, or is worth money.
  await mkdir(carpeta, { recursive: true, mode: 0o700 })
  await writeFile(join(carpeta, nombre.replace(/[^\w.@-]/g, '_')), texto, { mode: 0o600 })
}
