import { readdir, readFile } from 'node:fs/promises'
import { join } from 'node:path'

/** The newest mail to somebody, as a server with this data folder has sent it. */
export async function cartaRecibida(carpetaDatos: string, correo: string): Promise<string> {
  const carpeta = join(carpetaDatos, 'correo')
  for (const archivo of (await readdir(carpeta)).sort().reverse()) {
    const carta = await readFile(join(carpeta, archivo), 'utf8')
    if (carta.includes(`To: <${correo}>`)) return carta
  }
  throw new Error(`No mail to ${correo}`)
}

/** The address in it. */
export async function enlaceRecibido(carpetaDatos: string, correo: string): Promise<string> {
  const enlace = /^http\S+$/m.exec(await cartaRecibida(carpetaDatos, correo))?.[0]
  if (enlace) return enlace
  throw new Error(`No link in the mail to ${correo}`)
}
