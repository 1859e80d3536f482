import { createHash } from 'node:crypto'
import { realpath, unlink } from 'node:fs/promises'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Another server works with this folder: two would destroy each other's database. */
export class ErrorDeCarpetaEnUso extends Error {}

/**
 * Keeps a data folder for this process. The lock is a local socket: it ends with its holder, however that ends, and
 * no number of a process that has long been reused can hold it.
 */
export async function cerrarCarpeta(carpeta: string): Promise<() => Promise<void>> {
  // The same folder may be reached by several names.
  const huella = createHash('sha256').update(await realpath(carpeta))
  const nombre = `tavrix-${huella.digest('hex').slice(0, 20)}`
  const ruta = process.platform === 'win32' ? `\\\\.\\pipe\\${nombre}` : join(tmpdir(), `${nombre}.sock`)
  const servidor = (await escuchar(ruta)) ?? (await tomarAbandonada(ruta))
  if (!servidor) throw new ErrorDeCarpetaEnUso(carpeta)
  servidor.unref()
  return () => new Promise((listo) => servidor.close(() => listo()))
}

/** A holder that was killed leaves its socket file behind, which nobody answers. */
async function tomarAbandonada(ruta: string): Promise<Server | null> {
  if (await responde(ruta)) return null
  await unlink(ruta).catch(() => {})
  return escuchar(ruta)
}

function escuchar(ruta: string): Promise<Server | null> {
  return new Promise((resolver, rechazar) => {
    const servidor = createServer((conexion) => conexion.destroy())
    servidor.once('error', (causa: NodeJS.ErrnoException) =>
      causa.code === 'EADDRINUSE' ? resolver(null) : rechazar(causa),
    )
    servidor.listen(ruta, () => resolver(servidor))
  })
}

function responde(ruta: string): Promise<boolean> {
  return new Promise((resolver) => {
    const conexion = connect(ruta)
    conexion.once('connect', () => {
      conexion.destroy()
      resolver(true)
    })
    conexion.once('error', () => resolver(false))
  })
}
