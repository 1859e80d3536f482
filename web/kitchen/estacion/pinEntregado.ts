import { recordadoEnPestana, recordarEnPestana } from '@/core/local/memoriaDePestana.ts'

const CLAVE = 'kds-pin'

/** Hands a PIN to the kitchen's screen, which is opened next in this tab. Without storage that asks for the PIN itself. */
export const entregarPin = (pin: string): void => recordarEnPestana(CLAVE, pin)

/** The PIN that was handed over; it can be taken once. */
export function recogerPin(): string | null {
  const pin = recordadoEnPestana(CLAVE)
  recordarEnPestana(CLAVE, null)
  return pin || null
}
