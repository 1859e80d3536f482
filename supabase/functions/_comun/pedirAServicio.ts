const LIMITE_MS = 8_000

/** What is wrong with an outside service, or with the setting that names it: the log needs no more than these words. */
export class ErrorDeServicio extends Error {
  constructor(mensaje: string) {
    super(mensaje)
    this.stack = mensaje
  }
}

/** It may have done what it was asked, and not said so in time. */
export class SinRespuesta extends ErrorDeServicio {}

/**
 * Asks an outside service, for the one file here that speaks with it. The runtime names the whole address of a request
 * that failed, and the address may hold a key: so `nombre` tells which service it was, and nothing else does.
 */
export async function pedirAServicio(
  nombre: string,
  url: string | URL,
  opciones: RequestInit = {},
): Promise<Response> {
  try {
    return await fetch(url, { signal: AbortSignal.timeout(LIMITE_MS), ...opciones })
  } catch (causa) {
    const motivo = causa instanceof Error ? causa.name : 'unknown'
    const Fallo = motivo === 'TimeoutError' ? SinRespuesta : ErrorDeServicio
    throw new Fallo(`${nombre} did not answer (${motivo})`)
  }
}
