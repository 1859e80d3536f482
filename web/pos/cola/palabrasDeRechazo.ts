/**
 * The backend's own words by which the till knows why it was refused. `rechazos.test.ts` asks the real backend for each
 * of them. What is refused for a new reason, and the till does something about, carries a `hint` instead.
 */
export const palabras = {
  autorizaEncargado: /autoriza un encargado/i,
  sinPinConfigurado: /configura el pin/i,
  demasiadosIntentos: /demasiados intentos/i,
  cuentaCobrada: /ya se cobró/i,
  cuentaCambiada: /cambió|cancelado|ya no existe/,
  cierreDeclarado: /ya se declaró/i,
} as const satisfies Record<string, RegExp>

/** The hints that the till acts upon. */
export type PistaDeRechazo = 'caja_abierta' | 'caja_cerrada' | 'pedido_cerrado'

export function traePista(causa: unknown, pista: PistaDeRechazo): boolean {
  return (causa as { hint?: unknown } | null)?.hint === pista
}
