import { resolve } from 'node:path'
import type { Destino } from './database/conexion.ts'

/** What the environment decides about a run of the server. */
export interface Ajustes {
  readonly puerto: number
  readonly anfitrion: string
  readonly carpetaDatos: string
  /** A PostgreSQL server that one has; without it the server runs one of its own. */
  readonly baseAjena: Destino | undefined
  readonly carpetaSupabase: string
  /** The built client; the server serves it on every host name. */
  readonly carpetaCliente: string
  /** What `npm run instalador` left: the cash-register app, and from where registers update themselves. */
  readonly carpetaDescargas: string
  readonly claveDemo: string | undefined
  readonly cargarDemo: boolean
  /** Public address of the platform: links in mails lead to its host and sub-domains. */
  readonly sitio: URL | undefined
  readonly correo: AjustesDeCorreo
}

interface AjustesDeCorreo {
  /** Who carries mail out of the house; without one it only lies in the outbox folder. */
  readonly servidor: URL | undefined
  /** `Name <address>`; the name is also what the mails call the platform. */
  readonly remitente: string
  /** Whether a new account has to follow the link in its mail before it can be used. */
  readonly confirmar: boolean
}

interface OpcionDeAjuste {
  readonly nombre: string
  readonly defecto: string
  readonly ayuda: string
}

/** The list that `npm start -- --help` prints. */
export const opcionesDeAjuste: readonly OpcionDeAjuste[] = [
  { nombre: 'PUERTO', defecto: '4000', ayuda: 'port that everything is served on' },
  {
    nombre: 'ANFITRION',
    defecto: '127.0.0.1',
    ayuda: 'address to listen on; 0.0.0.0 opens it to the network',
  },
  {
    nombre: 'DATOS',
    defecto: '.datos',
    ayuda: 'folder of the database, the files, the keys and the mail outbox',
  },
  {
    nombre: 'BASE_DE_DATOS',
    defecto: 'one of its own',
    ayuda: 'PostgreSQL server to use, version 15 or newer: postgres://user:password@host:5432/database',
  },
  { nombre: 'SUPABASE_DIR', defecto: 'supabase', ayuda: 'project to serve: migrations, functions, seed' },
  {
    nombre: 'DESCARGAS',
    defecto: '.instalador',
    ayuda: 'folder with the installer of the cash-register app, served under /descargas/',
  },
  { nombre: 'CLAVE_DEMO', defecto: 'made at the first start', ayuda: 'password of the demo accounts' },
  {
    nombre: 'DEMO',
    defecto: 'si on this machine only',
    ayuda: 'si or no: load the demo restaurants the first time',
  },
  {
    nombre: 'SITIO',
    defecto: 'the address in use',
    ayuda: 'public address, such as https://example.com; links in mails lead there and to its sub-domains',
  },
  {
    nombre: 'CORREO_SERVIDOR',
    defecto: 'none, mail stays in the outbox',
    ayuda: 'mail server: smtp://user:password@host:587 or smtps://…:465',
  },
  { nombre: 'CORREO_REMITENTE', defecto: 'Tavrix <no-responder@localhost>', ayuda: 'sender of the mails' },
  {
    nombre: 'CORREO_CONFIRMAR',
    defecto: 'si with a mail server',
    ayuda: 'si or no: new accounts confirm their e-mail address before they can be used',
  },
]

const anfitrionesPropios = new Set(['127.0.0.1', 'localhost', '::1'])

export class ErrorDeAjuste extends Error {}

export function leerAjustes(entorno: Readonly<Record<string, string | undefined>>): Ajustes {
  const texto = (nombre: string, defecto: string): string => entorno[nombre]?.trim() || defecto
  const puerto = Number(texto('PUERTO', '4000'))
  if (!Number.isInteger(puerto) || puerto < 0 || puerto > 65_535) {
    throw new ErrorDeAjuste(`PUERTO must be a number from 0 to 65535, not "${entorno.PUERTO}".`)
  }
  const anfitrion = texto('ANFITRION', '127.0.0.1')
  const demo = texto('DEMO', anfitrionesPropios.has(anfitrion) ? 'si' : 'no')
  const direccion = (nombre: string, protocolos: readonly string[]): URL | undefined => {
    const escrita = texto(nombre, '')
    if (!escrita) return undefined
    const url = URL.parse(escrita)
    // The value may hold a password, so the message does not repeat it.
    if (!url || !protocolos.includes(url.protocol)) {
      throw new ErrorDeAjuste(`${nombre} must be an address that starts with ${protocolos.join('// or ')}//.`)
    }
    return url
  }
  const baseAjena = direccion('BASE_DE_DATOS', ['postgres:', 'postgresql:'])
  const servidorDeCorreo = direccion('CORREO_SERVIDOR', ['smtp:', 'smtps:'])
  return {
    puerto,
    anfitrion,
    carpetaDatos: resolve(texto('DATOS', '.datos')),
    baseAjena: baseAjena && { connectionString: baseAjena.href },
    carpetaSupabase: resolve(texto('SUPABASE_DIR', 'supabase')),
    carpetaCliente: resolve(texto('CLIENTE', 'dist')),
    carpetaDescargas: resolve(texto('DESCARGAS', '.instalador')),
    claveDemo: entorno.CLAVE_DEMO?.trim() || undefined,
    cargarDemo: demo === 'si',
    sitio: direccion('SITIO', ['https:', 'http:']),
    correo: {
      servidor: servidorDeCorreo,
      remitente: texto('CORREO_REMITENTE', 'Tavrix <no-responder@localhost>'),
      confirmar: texto('CORREO_CONFIRMAR', servidorDeCorreo ? 'si' : 'no') === 'si',
    },
  }
}
