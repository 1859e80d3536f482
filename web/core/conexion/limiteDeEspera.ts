/** How long a screen that holds a copy waits for the backend before it works with the copy. */
const PACIENCIA_CON_COPIA_MS = 8_000
const PACIENCIA_SIN_COPIA_MS = 120_000

export function limiteDeEspera(hayCopia: boolean): AbortSignal {
  return AbortSignal.timeout(hayCopia ? PACIENCIA_CON_COPIA_MS : PACIENCIA_SIN_COPIA_MS)
}
