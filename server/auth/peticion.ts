import { isIP, type Socket } from 'node:net'
import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'
import type { Identidad } from '../identidad.ts'
import { leerJson } from '../leerJson.ts'
import { ErrorDeAuth } from './errores.ts'

export type Cuerpo = Readonly<Record<string, unknown>>

export async function leerCuerpo(c: Context): Promise<Cuerpo> {
  try {
    const cuerpo = leerJson(await c.req.text())
    if (esObjeto(cuerpo)) return cuerpo
  } catch {
    // Answered below, together with JSON that is no object.
  }
  throw new ErrorDeAuth(400, 'bad_json', 'Could not parse request body as JSON')
}

export function texto(cuerpo: Cuerpo, campo: string): string | undefined {
  const valor = cuerpo[campo] ?? undefined
  if (valor === undefined || typeof valor === 'string') return valor
  throw new ErrorDeAuth(400, 'validation_failed', `${campo} must be a text`)
}

export function logico(cuerpo: Cuerpo, campo: string): boolean | undefined {
  const valor = cuerpo[campo] ?? undefined
  if (valor === undefined || typeof valor === 'boolean') return valor
  throw new ErrorDeAuth(400, 'validation_failed', `${campo} must be true or false`)
}

export function objeto(cuerpo: Cuerpo, campo: string): Cuerpo | undefined {
  const valor = cuerpo[campo] ?? undefined
  if (valor === undefined || esObjeto(valor)) return valor
  throw new ErrorDeAuth(400, 'validation_failed', `${campo} must be an object`)
}

function esObjeto(valor: unknown): valor is Cuerpo {
  return typeof valor === 'object' && valor !== null && !Array.isArray(valor)
}

/** The connection of a request; none when the server calls itself. */
export function conexionDe(c: Context): Socket | undefined {
  return (c.env as Partial<HttpBindings> | undefined)?.incoming?.socket
}

/**
 * The network address behind a request, undefined for this machine itself. Only a proxy or function on this
 * machine is believed when it names the address that it speaks for.
 */
export function direccionDe(c: Context): string | undefined {
  return direccionTras(conexionDe(c), c.req.header('x-forwarded-for'))
}

export function direccionTras(conexion: Socket | undefined, nombradas = ''): string | undefined {
  const directa = sinPrefijo(conexion?.remoteAddress)
  if (directa && !esDeEstaMaquina(directa)) return redDe(directa)
  const nombrada = sinPrefijo(nombradas.split(',').at(-1)?.trim())
  return nombrada && isIP(nombrada) && !esDeEstaMaquina(nombrada) ? redDe(nombrada) : undefined
}

/** Headers without the one in which the hosted service's gate names its caller: here anybody could write it. */
export function sinDireccionPropia<Cabeceras extends object>(cabeceras: Cabeceras) {
  const { 'cf-connecting-ip': _, ...resto } = cabeceras as Cabeceras & { 'cf-connecting-ip'?: unknown }
  return resto
}

/**
 * An IPv6 address as the network that it lies in: a house has more of them than can be counted, and its devices change
 * theirs every day. Whoever limits or remembers addresses would take each for somebody else.
 */
function redDe(direccion: string): string {
  if (isIP(direccion) !== 6) return direccion
  const [antes = [], despues = []] = direccion.split('::').map((lado) => lado.split(':').filter(Boolean))
  const ceros = Array<string>(8 - antes.length - despues.length).fill('0')
  return `${[...antes, ...ceros, ...despues].slice(0, 4).join(':')}::`
}

/**
 * The line that a network belongs to: providers give a house a single network or 65,536 of them, and each of those would
 * count as somebody else.
 */
export function lineaDe(red: string): string {
  return red.endsWith('::') ? `${red.split(':').slice(0, 3).join(':')}::` : red
}

/** Whose share a request takes: an account's, or that of the line from which a stranger comes. */
export function cuentaPara(c: Context, { quien }: Pick<Identidad, 'quien'> = {}): string | undefined {
  const direccion = direccionDe(c)
  return quien ?? (direccion && lineaDe(direccion))
}

/** IPv4 callers of a socket that also takes IPv6 come as `::ffff:1.2.3.4`. */
export function sinPrefijo(direccion: string | undefined): string | undefined {
  return direccion?.replace(/^::ffff:/i, '')
}

function esDeEstaMaquina(direccion: string): boolean {
  return direccion === '::1' || direccion.startsWith('127.')
}
