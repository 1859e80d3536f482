/** How long people wait for the backend before their work goes on without it: with the device's copy, or by its queue. */
export const PACIENCIA_MS = 8_000
/** For work that neither a copy nor the queue can stand in for. */
export const PACIENCIA_LARGA_MS = 20_000
export const PACIENCIA_SIN_COPIA_MS = 120_000

export const limiteDeEspera = (): AbortSignal => AbortSignal.timeout(PACIENCIA_MS)

/** For long reads on a slow line, while there is nothing else to show. */
export const limiteSinCopia = (): AbortSignal => AbortSignal.timeout(PACIENCIA_SIN_COPIA_MS)

export const limiteSegunCopia = (hayCopia: boolean): AbortSignal =>
  hayCopia ? limiteDeEspera() : limiteSinCopia()

/** What comes in time; null when people would wait too long for it, or when it fails. */
export const siLlega = <Dato>(trabajo: Promise<Dato>, esperaMs = PACIENCIA_MS): Promise<Dato | null> =>
  Promise.race([trabajo, vencimiento(AbortSignal.timeout(esperaMs))]).catch(() => null)

/** From then on whoever waits goes on with what the device remembers, if the answer is not there. */
const PACIENCIA_CON_COPIA_MS = 1_000

/** Does this meanwhile, when the work takes longer than people notice. */
export function siTarda(trabajo: Promise<unknown>, mientras: () => void): void {
  const reloj = setTimeout(mientras, PACIENCIA_CON_COPIA_MS)
  const llego = () => clearTimeout(reloj)
  trabajo.then(llego, llego)
}

/** Fails when the limit is reached, for work that takes no signal. */
export function vencimiento(limite: AbortSignal): Promise<never> {
  return new Promise((_, fallo) => limite.addEventListener('abort', () => fallo(limite.reason)))
}
