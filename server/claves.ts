import { randomBytes } from 'node:crypto'
import { mkdir, readFile, writeFile } from 'node:fs/promises'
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
}

const emisor = 'tavrix'

/** Reads the installation's keys, making them the first time. A given demo password wins over a made one. */
export async function leerOCrearClaves(carpetaDatos: string, claveDemo?: string): Promise<Claves> {
  const archivo = join(carpetaDatos, 'claves.json')
  const guardadas = await readFile(archivo, 'utf8').catch((causa: NodeJS.ErrnoException) => {
    if (causa.code === 'ENOENT') return null
    throw causa
  })
  if (guardadas !== null) return JSON.parse(guardadas) as Claves

  const firma = randomBytes(48).toString('base64url')
  const claves: Claves = {
    publica: await firmarClave('anon', firma),
    servicio: await firmarClave('service_role', firma),
    demo: claveDemo ?? `demo-${randomBytes(6).toString('hex')}`,
    firma,
  }
  await mkdir(carpetaDatos, { recursive: true })
  await writeFile(archivo, `${JSON.stringify(claves, null, 2)}\n`, { mode: 0o600, flag: 'wx' })
  return claves
}

function firmarClave(rol: 'anon' | 'service_role', firma: string): Promise<string> {
  return new SignJWT({ role: rol })
    .setProtectedHeader({ alg: 'HS256', typ: 'JWT' })
    .setIssuer(emisor)
    .setIssuedAt()
    .setExpirationTime('20 years')
    .sign(new TextEncoder().encode(firma))
}
