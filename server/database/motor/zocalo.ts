import { once } from 'node:events'
import { mkdtemp, readFile, rm, symlink } from 'node:fs/promises'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { puertoLibre } from '../../puertoLibre.ts'

/** Where a cluster can be reached: a socket in its folder, which nobody else may enter, or on Windows a local port. */
export interface Zocalo {
  readonly host: string
  readonly port: number
  cerrar(): Promise<void>
}

const enWindows = process.platform === 'win32'
/** This number is part of the socket's name and nothing else. */
export const puertoDeZocalo = 5432
/** The shortest limit of any system, less the name of the socket itself. */
const largoMaximo = 103 - '/.s.PGSQL.5432'.length

export async function abrirZocalo(carpeta: string): Promise<Zocalo> {
  if (enWindows) return { host: '127.0.0.1', port: await puertoLibre(), cerrar: async () => {} }
  if (Buffer.byteLength(carpeta) <= largoMaximo) {
    return { host: carpeta, port: puertoDeZocalo, cerrar: async () => {} }
  }
  const atajo = await mkdtemp(join(tmpdir(), 'tavrix-'))
  await symlink(carpeta, join(atajo, 'base'))
  return {
    host: join(atajo, 'base'),
    port: puertoDeZocalo,
    cerrar: () => rm(atajo, { recursive: true, force: true }),
  }
}

/** What PostgreSQL has to be told so that it listens there. */
export const ajustesDe = ({ port }: Zocalo): Readonly<Record<string, string | number>> =>
  enWindows
    ? { listen_addresses: '127.0.0.1', port }
    : {
        listen_addresses: '',
        port,
        unix_socket_directories: '.',
        unix_socket_permissions: '0700',
      }

/** Whether a PostgreSQL runs on the folder, whoever started it. */
export async function estaVivo(carpeta: string): Promise<boolean> {
  const zocalo = await abrirZocalo(carpeta)
  const puerto = enWindows ? Number((await leerCerrojo(carpeta))?.[3]) : 0
  const conexion = enWindows
    ? connect(puerto, zocalo.host)
    : connect(join(zocalo.host, `.s.PGSQL.${zocalo.port}`))
  try {
    await once(conexion, 'connect')
    return true
  } catch {
    return false
  } finally {
    conexion.destroy()
    await zocalo.cerrar()
  }
}

/** The lines that a running PostgreSQL keeps about itself: its process first, its port fourth. */
export async function leerCerrojo(carpeta: string): Promise<string[] | null> {
  const texto = await readFile(join(carpeta, 'postmaster.pid'), 'utf8').catch(() => null)
  return texto?.split('\n') ?? null
}
