import type { Pedir } from '../cascaron/Cascaron.ts'
import { normalizeAddress } from './normalizeAddress.ts'
import { origenFinal } from './origenFinal.ts'
import { pedirHastaElFinal } from './pedirHastaElFinal.ts'
import { noSePudoAbrir, verificarRestaurante } from './verificarRestaurante.ts'

export type RespuestaGuardar =
  | { readonly ok: true; readonly origin: string }
  | { readonly ok: false; readonly error: string }
  /** The address is a domain of its own: only the person at the till can tell the restaurant's from a stranger's. */
  | { readonly ok: false; readonly confirmar: true; readonly aviso: string; readonly origin: string }

export interface Alta {
  readonly dominio: string
  readonly empaquetada: boolean
  readonly pedir: Pedir
  readonly ipsDe?: (host: string) => Promise<readonly string[]>
  readonly guardar: (restaurante: { readonly address: string; readonly origin: string }) => void
}

/** The limit is short because somebody looks at the screen meanwhile. */
const SONDEO = { method: 'GET', limiteMs: 15_000 } as const

/** Connects this register to the restaurant whose address somebody typed, once it is known to be one. */
export async function guardarRestaurante(
  escrito: string,
  confirmado: boolean,
  { dominio, empaquetada, pedir, ipsDe, guardar }: Alta,
): Promise<RespuestaGuardar> {
  const escritoComo = normalizeAddress(escrito, dominio)
  if (!escritoComo) return { ok: false, error: 'Escribe el nombre o la dirección del restaurante.' }
  if (!(await responde(escritoComo, pedir))) return { ok: false, error: noSePudoAbrir(escritoComo) }

  const origen = await origenFinal(escritoComo, dominio, pedir)
  const respuesta = await verificarRestaurante(origen, { dominio, empaquetada, confirmado, ipsDe })
  if (respuesta.ok) guardar({ address: escrito.trim(), origin: origen })
  return respuesta
}

async function responde(origen: string, pedir: Pedir): Promise<boolean> {
  try {
    return (await pedirHastaElFinal(pedir, `${origen}/healthz`, SONDEO)).respuesta.ok
  } catch {
    return false
  }
}
