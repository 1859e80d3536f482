const CLAVE = 'kds-pin'

/** Hands a PIN to the kitchen's screen, which is opened next in this tab. */
export function entregarPin(pin: string): void {
  try {
    sessionStorage.setItem(CLAVE, pin)
  } catch {
    // Without storage the screen asks for the PIN itself.
  }
}

/** The PIN that was handed over; it can be taken once. */
export function recogerPin(): string | null {
  try {
    const pin = sessionStorage.getItem(CLAVE)
    sessionStorage.removeItem(CLAVE)
    return pin || null
  } catch {
    return null
  }
}
