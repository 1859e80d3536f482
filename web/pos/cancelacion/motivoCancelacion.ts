export const motivosCancelacion = ['Cliente se fue', 'Error de captura', 'Pedido duplicado', 'Otro'] as const

export type MotivoPredefinido = (typeof motivosCancelacion)[number]

export const LARGO_MOTIVO = 500

/** The reason as it is kept. Empty when the cashier still has to write one. */
export function motivoCancelacion(predefinido: MotivoPredefinido | null, detalle: string): string {
  const escrito = detalle.trim().replace(/\s+/g, ' ')
  const partes = predefinido === 'Otro' ? [escrito] : [predefinido, escrito]
  return partes.filter(Boolean).join(': ').slice(0, LARGO_MOTIVO)
}
