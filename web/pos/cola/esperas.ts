/** How long the backend refuses PINs after too many wrong ones. */
export const ESPERA_BLOQUEO_PIN_MS = 600_000

/** Pause after the n-th sending that found no network: 2, 4, 8, 16, 32, then 60 seconds. */
export function esperaReintento(intentos: number): number {
  return Math.min(60_000, 2_000 * 2 ** (Math.max(1, intentos) - 1))
}
