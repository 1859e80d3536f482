/*
 * Decides whether an origin may become this register's restaurant, and words the refusal or the
 * question when it may not. Hosts of the platform pass by name alone and localhost depends on
 * `empaquetada`, both without a DNS lookup. Any other host must resolve to the platform's servers
 * and then be confirmed by a person. Nothing is stored here: `guardarRestaurante` saves only after
 * an `ok` answer.
 */
import { lookup } from 'node:dns/promises'
import { apuntaATavrix, esDominioTavrix } from '../seguridad/dominioTavrix.ts'
import type { RespuestaGuardar } from './guardarRestaurante.ts'

export const AVISO_DOMINIO_PROPIO =
  'Este dominio no es de Tavrix. Solo continúa si es el dominio propio de tu restaurante.'

export const noSePudoAbrir = (origen: string): string =>
  `No pudimos abrir ${origen}. Revisa la dirección o tu conexión.`

interface Verificacion {
  readonly dominio: string
  readonly empaquetada: boolean
  readonly confirmado: boolean
  readonly ipsDe?: (host: string) => Promise<readonly string[]>
}

/**
 * Whether a restaurant of the platform lives at this address. An own domain proves it by leading to the platform's
 * servers.
 */
export async function verificarRestaurante(
  origen: string,
  { dominio, empaquetada, confirmado, ipsDe: ips = ipsDe }: Verificacion,
): Promise<RespuestaGuardar> {
  const { hostname } = new URL(origen)
  const bien = { ok: true, origin: origen } as const
  if (esDominioTavrix(hostname, dominio)) return bien
  if (hostname === 'localhost') {
    return empaquetada ? { ok: false, error: 'localhost solo se usa en pruebas.' } : bien
  }

  // The order matters: the first list is the host's own, the rest are merged, so one platform name
  // may fail to resolve if the other does.
  const [suyas, ...deTavrix] = await Promise.all([hostname, `edge.${dominio}`, dominio].map(ips))
  const servidores = deTavrix.flat()
  if (!suyas?.length || servidores.length === 0) return { ok: false, error: noSePudoAbrir(origen) }
  if (!apuntaATavrix(suyas, servidores)) {
    const motivo = `${hostname} no es un restaurante de Tavrix (no apunta a los servidores de Tavrix).`
    return { ok: false, error: `${motivo} Revisa la dirección.` }
  }
  // A first call without confirmation gets the question back; the caller asks again with
  // `confirmado` true, and every check above runs anew.
  return confirmado ? bien : { ok: false, confirmar: true, aviso: AVISO_DOMINIO_PROPIO, origin: origen }
}

export async function ipsDe(host: string): Promise<readonly string[]> {
  try {
    return (await lookup(host, { all: true })).map(({ address }) => address)
  } catch {
    // A failed lookup counts as no addresses, since a rejection would make the whole `Promise.all`
    // fail.
    return []
  }
}
