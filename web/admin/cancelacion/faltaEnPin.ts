/** One digit six times over, or six in a row from either end; the backend refuses the same. */
const PIN_DEBIL = /^(?:(\d)\1{5}|123456|012345|654321|543210)$/

/** Why a new PIN cannot be set; null when it can. */
export function faltaEnPin(pin: string, repetido: string): string | null {
  if (!/^\d{6}$/.test(pin)) return 'El PIN debe tener 6 números'
  if (PIN_DEBIL.test(pin)) return 'Ese PIN es muy fácil de adivinar; elige otro'
  return pin === repetido ? null : 'Los dos PIN no coinciden'
}
