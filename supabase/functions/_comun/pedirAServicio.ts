const LIMITE_MS = 8_000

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
    throw new Error(`${nombre} did not answer (${causa instanceof Error ? causa.name : 'unknown'})`)
  }
}
