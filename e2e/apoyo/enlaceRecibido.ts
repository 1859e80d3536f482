/*
 * Finds a link in mail files on disk, taking them by descending name, so the newest comes first
 * only if names sort by time.
 */
import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'

/** The address in the newest mail to somebody. */
export async function enlaceRecibido(correo: string): Promise<string> {
  const carpeta = join(process.env.DATOS_DE_RECORRIDOS ?? '', 'correo')
  for (const archivo of (await readdir(carpeta)).sort().reverse()) {
    const carta = await readFile(join(carpeta, archivo), 'utf8')
    const enlace = /^http\S+$/m.exec(carta)?.[0]
    if (enlace && carta.includes(`To: <${correo}>`)) return enlace
  }
  throw new Error(`no mail to ${correo}`)
}
