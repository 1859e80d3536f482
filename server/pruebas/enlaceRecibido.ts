import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'

/** The address in the newest mail to somebody, as a server with this data folder has sent it. */
export async function enlaceRecibido(carpetaDatos: string, correo: string): Promise<string> {
  const carpeta = join(carpetaDatos, 'correo')
  for (const archivo of (await readdir(carpeta)).sort().reverse()) {
    const carta = await readFile(join(carpeta, archivo), 'utf8')
    const enlace = /^http\S+$/m.exec(carta)?.[0]
    if (enlace && carta.includes(`To: <${correo}>`)) return enlace
  }
  throw new Error(`No mail to ${correo}`)
}
