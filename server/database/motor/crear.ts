import { spawn } from 'node:child_process'
import { randomBytes } from 'node:crypto'
import { once } from 'node:events'
import { mkdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import type { Binarios } from './binarios.ts'
import { type Cuenta, cuentaConNombre, cuentaPropia, entregar } from './cuenta.ts'
import { ErrorDeMotor, leerFallo } from './fallos.ts'

/** The password of the cluster's owner lies beside its data, so that a copy of the folder opens too. */
const archivoDeClave = 'tavrix.clave'
export const usuario = 'postgres'

export function leerClave(carpeta: string): Promise<string> {
  return readFile(join(carpeta, archivoDeClave), 'utf8').catch((causa) => {
    throw causa.code === 'ENOENT' ? new ErrorDeMotor('danada', `${archivoDeClave} is missing`) : causa
  })
}

/** How to name the working directory to PostgreSQL, which may be forbidden to walk the way there. */
export const aqui = (carpeta: string, cuenta: Cuenta): string =>
  cuenta && process.platform === 'linux' ? '/proc/self/cwd' : carpeta

/** Locales to try. Only their character set matters: words are sorted by the library that comes along. */
const idiomas = ['C.UTF-8', 'en_US.UTF-8', 'C']

/** Makes a cluster beside its place and moves it there when whole: a first start broken off leaves no half of one. */
export async function crearCluster(carpeta: string, binarios: Binarios): Promise<void> {
  const taller = `${carpeta}.nueva`
  await rm(taller, { recursive: true, force: true })
  try {
    const datos = join(taller, 'datos')
    await mkdir(datos, { recursive: true, mode: 0o700 })
    await writeFile(join(taller, archivoDeClave), randomBytes(24).toString('hex'), { mode: 0o600 })
    const cuenta = await cuentaConNombre()
    await entregar(taller, cuenta)
    let fallo = ''
    for (const idioma of idiomas) {
      fallo = await correrInitdb(binarios, datos, cuenta, idioma)
      if (!fallo.includes('invalid locale name')) break
    }
    if (fallo) throw leerFallo(fallo)
    await rename(join(taller, archivoDeClave), join(datos, archivoDeClave))
    if (cuenta) await entregar(datos, cuentaPropia)
    await rename(datos, carpeta)
  } finally {
    await rm(taller, { recursive: true, force: true })
  }
}

/** Runs `initdb`. Gives what it said when it failed, else an empty text. */
async function correrInitdb({ initdb }: Binarios, datos: string, cuenta: Cuenta, idioma: string) {
  const opciones = {
    pgdata: aqui(datos, cuenta),
    username: usuario,
    pwfile: join('..', archivoDeClave),
    auth: 'scram-sha-256',
    encoding: 'UTF8',
    'locale-provider': 'icu',
    'icu-locale': 'en-US',
    locale: idioma,
    'lc-messages': 'C',
  }
  const proceso = spawn(
    initdb,
    Object.entries(opciones).map(([nombre, valor]) => `--${nombre}=${valor}`),
    { cwd: datos, stdio: ['ignore', 'ignore', 'pipe'], ...cuenta },
  )
  const dicho = text(proceso.stderr)
  const [codigo] = await once(proceso, 'close').catch((causa) => {
    throw new ErrorDeMotor('otro', String(causa))
  })
  return codigo === 0 ? '' : (await dicho) || `initdb ended with ${codigo}`
}
