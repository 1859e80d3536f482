import { randomBytes } from 'node:crypto'
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { SignJWT } from 'jose'

/** The keys of an installation, kept in `claves.json`, readable by its owner only. */
export interface Claves {
  /** Publishable key: what every browser sends. Role `anon`. */
  readonly publica: string
  /** Service key: passes every row policy. Never leaves the server. */
  readonly servicio: string
  /** Password of the demo accounts. */
  readonly demo: string
  /** Signs access tokens. */
  readonly firma: string
  /** Encrypts the restaurants' keys for outside services, unless the setting `LLAVE_INTEGRACIONES` does. */
  readonly integraciones: string
}

type ClavesGuardadas = Omit<Claves, 'integraciones'> & Partial<Pick<Claves, 'integraciones'>>

const emisor = 'tavrix'

/** Reads the installation's keys, making them the first time. A given demo password takes the place of the kept one. */
export async function leerOCrearClaves(carpetaDatos: string, claveDemo?: string): Promise<Claves> {
  const archivo = join(carpetaDatos, 'claves.json')
  const guardadas = await leer(archivo)
  const { integraciones: laSuya } = guardadas ?? {}
  if (guardadas && laSuya && (claveDemo ?? guardadas.demo) === guardadas.demo) {
    return { ...guardadas, integraciones: laSuya }
  }

  const claves = guardadas ?? (await crearClaves())
  // An older version has made the file without this key.
  const { integraciones = crearLlaveDeIntegraciones() } = claves
  const nuevas = { ...claves, integraciones, demo: claveDemo ?? claves.demo }
  await mkdir(carpetaDatos, { recursive: true })
  // Written beside the file and then exchanged, so that a start that is broken off leaves no half file.
  await writeFile(`${archivo}.nuevo`, `${JSON.stringify(nuevas, null, 2)}\n`, { mode: 0o600 })
  await rename(`${archivo}.nuevo`, archivo)
  return nuevas
}

async function leer(archivo: string): Promise<ClavesGuardadas | null> {
  const texto = await readFile(archivo, 'utf8').catch((causa: NodeJS.ErrnoException) => {
    if (causa.code === 'ENOENT') return null
    throw causa
  })
  return texto === null ? null : (JSON.parse(texto) as ClavesGuardadas)
}

const crearLlaveDeIntegraciones = (): string => randomBytes(32).toString('base64')

async function crearClaves(): Promise<Claves> {
  const firma = randomBytes(48).toString('base64url')
  return {
    publica: await firmarClave('anon', firma),
    servicio: await firmarClave('service_role', firma),
    demo: `demo-${randomBytes(6).toString('hex')}`,
    firma,
    integraciones: crearLlaveDeIntegraciones(),
  }
}

function firmarClave(rol: 'anon' | 'service_role', firma: string): Promise<string> {
  return new SignJWT({ role: rol })
    .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
    .setIssuer(emisor)
    .setIssuedAt()
    .setExpirationTime('20 years')
    .sign(new TextEncoder().encode(firma))
}
