/**
 * The backend's names for why it refuses, where the till does something about it. `rechazos.test.ts` asks the real backend
 * for each of them.
 */
export type PistaDeRechazo =
  | 'caja_abierta'
  | 'caja_cerrada'
  | 'pedido_cerrado'
  | 'cuenta_cobrada'
  | 'cuenta_cambiada'
  | 'cierre_declarado'
  | 'pide_encargado'
  | 'pin_equivocado'
  | 'sin_pin'
  | 'muchos_intentos'

/**
 * How the first backends said the same, in words alone. Tills of that time still read them, and the queue of one may hold
 * refusals of that kind: neither these nor the backend's sentences change.
 */
export const palabrasDeAntes: Partial<Record<PistaDeRechazo, RegExp>> = {
  cuenta_cobrada: /ya se cobró/i,
  cuenta_cambiada: /cambió|cancelado|ya no existe/,
  cierre_declarado: /ya se declaró/i,
  pide_encargado: /autoriza un encargado/i,
  // As a word: "propina" holds the same letters.
  pin_equivocado: /\bpin\b/i,
  sin_pin: /configura el pin/i,
  muchos_intentos: /demasiados intentos/i,
}

/** A refusal, as a call gives it. */
interface Rechazo {
  readonly message?: string | null | undefined
  readonly hint?: string | null | undefined
}

/** Whether this was refused for one of these reasons. */
export function traePista(causa: unknown, ...pistas: readonly PistaDeRechazo[]): boolean {
  const { hint, message } = (causa ?? {}) as Rechazo
  return pistas.some((pista) => (hint ? hint === pista : palabrasDeAntes[pista]?.test(message ?? '')))
}
