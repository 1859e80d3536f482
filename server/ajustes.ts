import { join, resolve } from 'node:path'
import type { Destino } from './database/conexion.ts'
import { dominioDe } from './dominioDe.ts'
import { direccionesDeServicios } from './opcionesDeAjuste.ts'

/** What the environment decides about a run of the server. */
export interface Ajustes {
  readonly puerto: number
  readonly anfitrion: string
  readonly carpetaDatos: string
  /** Where copies of all this are laid. */
  readonly carpetaRespaldos: string
  /** A PostgreSQL server that one has; without it the server runs one of its own. */
  readonly baseAjena: Destino | undefined
  readonly carpetaSupabase: string
  /** Reads the project's functions anew whenever they change, for whoever writes them. */
  readonly vigilarFunciones: boolean
  /** The built client; the server serves it on every host name. It holds the installation's key, and so lies with its data. */
  readonly carpetaCliente: string
  /** What `npm run instalador` left: the cash-register app, and from where registers update themselves. */
  readonly carpetaDescargas: string
  readonly claveDemo: string | undefined
  readonly cargarDemo: boolean
  /** Public address of the platform: links in mails lead to its host and sub-domains. */
  readonly sitio: URL | undefined
  /** Address of the first account that runs the platform. */
  readonly operador: string | undefined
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

/** Whether a host is this machine by any of the names that only itself understands. */
export const esDeEstaMaquina = (anfitrion: string): boolean =>
  /^(127(\.\d+){3}|\[?::1\]?|(.+\.)?localhost)$/.test(anfitrion)

/** The platform's address where people come to it from outside. */
export const sitioPublico = ({ sitio }: Pick<Ajustes, 'sitio'>): URL | undefined =>
  sitio && !esDeEstaMaquina(sitio.hostname) ? sitio : undefined

/** Mail services hand out passwords with letters that mean something else in an address: they are written there as they are. */
const conClaveLegible = (direccion: string): string =>
  direccion.replace(/(?<=^smtps?:\/\/).*(?=@)/i, (cuenta) =>
    cuenta.replace(/[/?#]|%(?![\da-f]{2})/gi, encodeURIComponent),
  )

export class ErrorDeAjuste extends Error {}

export function leerAjustes(entorno: Readonly<Record<string, string | undefined>>): Ajustes {
  const texto = (nombre: string, defecto: string): string => entorno[nombre]?.trim() || defecto
  const puerto = Number(texto('PUERTO', '4000'))
  if (!Number.isInteger(puerto) || puerto < 0 || puerto > 65_535) {
    throw new ErrorDeAjuste(`PUERTO must be a number from 0 to 65535, not "${entorno.PUERTO}".`)
  }
  const siONo = (nombre: string, defecto: boolean): boolean => {
    const escrito = texto(nombre, defecto ? 'si' : 'no').toLowerCase()
    // Servers that have run with another word for it must start after an update too.
    if (/^(si|sí|yes|true|on|1)$/.test(escrito)) return true
    if (/^(no|false|off|0)$/.test(escrito)) return false
    throw new ErrorDeAjuste(`${nombre} must be si or no, not "${entorno[nombre]}".`)
  }
  const anfitrion = texto('ANFITRION', '127.0.0.1')
  const direccion = (nombre: string, protocolos: readonly string[]): URL | undefined => {
    const escrita = texto(nombre, '')
    if (!escrita) return undefined
    const url = URL.parse(conClaveLegible(escrita))
    // The value may hold a password, so the message does not repeat it.
    if (!url || !protocolos.includes(url.protocol)) {
      const empiezaBien = protocolos.some((protocolo) => escrita.startsWith(`${protocolo}//`))
      throw new ErrorDeAjuste(
        empiezaBien
          ? `${nombre} cannot be read as an address. In .env it needs quotes around it if a # is in it.`
          : `${nombre} must be an address that starts with ${protocolos.join('// or ')}//.`,
      )
    }
    return url
  }
  const sitio = direccion('SITIO', ['https:', 'http:'])
  // Everybody knows the codes of the demo restaurants. A server that was told to load them before it had a public address
  // goes on without: its restaurants are waiting.
  const cargarDemo = siONo('DEMO', esDeEstaMaquina(anfitrion)) && !sitioPublico({ sitio })
  const operador = entorno.OPERADOR?.trim() || undefined
  if (operador && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(operador)) {
    throw new ErrorDeAjuste(`OPERADOR must be an e-mail address, not "${operador}".`)
  }
  const baseAjena = direccion('BASE_DE_DATOS', ['postgres:', 'postgresql:'])
  // The project's functions read these themselves, when somebody is waiting already.
  for (const nombre of direccionesDeServicios) direccion(nombre, ['https:', 'http:'])
  const servidorDeCorreo = direccion('CORREO_SERVIDOR', ['smtp:', 'smtps:'])
  const carpetaDatos = resolve(texto('DATOS', '.datos'))
  return {
    puerto,
    anfitrion,
    carpetaDatos,
    carpetaRespaldos: resolve(texto('RESPALDOS', '.respaldos')),
    baseAjena: baseAjena && { connectionString: baseAjena.href },
    carpetaSupabase: resolve(texto('SUPABASE_DIR', 'supabase')),
    vigilarFunciones: false,
    carpetaCliente: resolve(texto('CLIENTE', join(carpetaDatos, 'cliente'))),
    carpetaDescargas: resolve(texto('DESCARGAS', '.instalador')),
    claveDemo: entorno.CLAVE_DEMO?.trim() || undefined,
    cargarDemo,
    sitio,
    operador,
    correo: {
      servidor: servidorDeCorreo,
      remitente: texto(
        'CORREO_REMITENTE',
        `Tavrix <no-responder@${sitio ? dominioDe(sitio.hostname) : 'localhost'}>`,
      ),
      confirmar: siONo('CORREO_CONFIRMAR', servidorDeCorreo !== undefined),
    },
  }
}
