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

/** Whether this was refused for one of these reasons. */
export function traePista(causa: unknown, ...pistas: readonly PistaDeRechazo[]): boolean {
  const { hint } = (causa ?? {}) as { readonly hint?: string | null }
  return pistas.some((pista) => pista === hint)
}
