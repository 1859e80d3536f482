import type { Precarga } from '@/app/trabajador/Precarga.ts'

/** A dead line must not keep the till on a blank page for as long as the browser would wait. */
const LIMITE_RED_MS = 6_000
/** A gateway's answers when it finds nobody behind it. */
const PUERTA_CAIDA = new Set([502, 503, 504])

export function esPaginaDeTrabajo(ruta: string): boolean {
  return /^\/pos(\/|$)/.test(ruta)
}

/**
 * The network's answer as it is; when there is none in time, an empty one, or only a gateway's that found nobody behind
 * it, the start page that is kept on the device.
 */
export async function responderPagina(
  peticion: Request,
  precarga: Pick<Precarga, 'inicio'>,
): Promise<Response> {
  const corte = new AbortController()
  const red = fetch(peticion, { signal: corte.signal })
  const aTiempo = await Promise.race([
    red
      .then(async (respuesta) =>
        PUERTA_CAIDA.has(respuesta.status) || (await estaVacia(respuesta)) ? null : respuesta,
      )
      .catch(() => null),
    new Promise<null>((pasar) => setTimeout(pasar, LIMITE_RED_MS, null)),
  ])
  if (aTiempo) return aTiempo
  const guardada = await precarga.inicio()
  if (!guardada) return red
  // Cut off: an open request would hold up the same one of the next reload, also once the line is back.
  corte.abort()
  return guardada
}

/** Redirections have no content either, and lead on. */
async function estaVacia(respuesta: Response): Promise<boolean> {
  return respuesta.ok && (await respuesta.clone().text()) === ''
}
