import { createHash } from 'node:crypto'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'

const PACIENCIA_MS = 3_000
const PAUSA_MS = 100

/**
 * The folder in which the browser keeps what pages store, the sales that still wait for the network among it. Only one
 * process may have it open, so a second register on this computer gets a folder of its own, and the first one's again
 * once that one has ended.
 */
export async function elegirPerfil(dirDatos: string): Promise<string> {
  const perfil = (numero: number) => join(dirDatos, `perfil-${numero}`)
  // Somebody who closes the register and opens it again at once must find the sign-in and the sales of before.
  for (const hasta = Date.now() + PACIENCIA_MS; Date.now() < hasta; await setTimeout(PAUSA_MS)) {
    if (await apartar(perfil(1))) return perfil(1)
  }
  for (let numero = 2; ; numero++) {
    if (await apartar(perfil(numero))) return perfil(numero)
  }
}

/** A name that the system gives to one process at a time and takes back when it ends, however it ends. */
function apartar(carpeta: string): Promise<boolean> {
  const nombre = `tavrix-caja-${createHash('sha256').update(carpeta).digest('hex').slice(0, 32)}`
  return new Promise((resolver) => {
    const servidor = createServer((conexion) => conexion.destroy())
    servidor.on('error', ({ code }: NodeJS.ErrnoException) => resolver(code !== 'EADDRINUSE'))
    servidor.listen(process.platform === 'win32' ? `\\\\.\\pipe\\${nombre}` : `\0${nombre}`, () =>
      resolver(true),
    )
    servidor.unref()
  })
}
