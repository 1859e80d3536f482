import { createHash } from 'node:crypto'
import { connect, createServer } from 'node:net'

/** Gives the folder back. */
export type SoltarPerfil = () => void

interface Opciones {
  /** Asks whoever has the folder to give it back. */
  readonly pedirlo?: boolean
  /** Somebody asks for it. */
  readonly alPedirlo?: () => void
}

/**
 * Takes a browser folder for this process alone; null while another one has it. It is held by a name that the system gives
 * to one process at a time and takes back when that ends, however it ends.
 */
export function apartarPerfil(
  carpeta: string,
  { pedirlo = false, alPedirlo }: Opciones = {},
): Promise<SoltarPerfil | null> {
  const nombre = `tavrix-caja-${createHash('sha256').update(carpeta).digest('hex').slice(0, 32)}`
  const direccion = process.platform === 'win32' ? `\\\\.\\pipe\\${nombre}` : `\0${nombre}`
  return new Promise((resolver) => {
    const servidor = createServer((conexion) => {
      conexion.destroy()
      alPedirlo?.()
    })
    const soltar = () => void servidor.close()
    servidor.on('error', ({ code }: NodeJS.ErrnoException) => {
      if (code !== 'EADDRINUSE') return resolver(soltar)
      if (pedirlo) connect(direccion).on('error', () => {})
      resolver(null)
    })
    servidor.listen(direccion, () => resolver(soltar))
    servidor.unref()
  })
}
