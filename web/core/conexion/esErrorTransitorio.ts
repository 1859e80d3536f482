const TEXTO_PASAJERO =
  /failed to fetch|networkerror|network request failed|load failed|fetch failed|timeout|timed out|aborted|econn|enotfound|eai_again|err_internet|err_network|jwt expired|could not find the function/i

/** An expired session, a function not yet deployed, a backend that restarts, a statement that took too long. */
const CODIGOS_PASAJEROS = new Set([
  'PGRST301',
  'PGRST303',
  'PGRST202',
  'PGRST000',
  'PGRST001',
  'PGRST002',
  '57014',
  '53300',
])

interface ErrorDeBackend {
  readonly message?: string | null
  readonly details?: string | null
  readonly code?: string | null
  readonly status?: number | undefined
}

/**
 * Whether what failed may work later, so that the sale goes into the queue. Anything else is a refusal, which a
 * person has to read: sent again, it would be refused again.
 *
 * `esErrorDeRed` asks less: whether the backend was reached at all.
 */
export function esErrorTransitorio(
  error: ErrorDeBackend | null | undefined,
  estadoHttp = error?.status,
): boolean {
  if (!error) return false
  const codigo = String(error.code ?? '')
  if (TEXTO_PASAJERO.test(`${error.message ?? ''} ${error.details ?? ''}`) || CODIGOS_PASAJEROS.has(codigo)) {
    return true
  }
  if (estadoHttp !== undefined && (estadoHttp === 0 || estadoHttp >= 500)) {
    return codigo !== 'P0001' && !/^(42|23|22)/.test(codigo)
  }
  return codigo === '' && estadoHttp === undefined
}
