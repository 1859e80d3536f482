import type { MetodoCobro, MetodoDeVenta } from '@/payments/MetodoPago.ts'

const etiquetas: Record<MetodoCobro | MetodoDeVenta, string> = {
  efectivo: 'Efectivo',
  tarjeta: 'Tarjeta Local',
  tarjeta_web: 'Tarjeta Web',
  transferencia: 'Transferencia',
  app: 'Apps',
  mixto: 'Pago dividido',
}

/** What people call each way to pay. Codes without a label here show as they are. */
export const etiquetasMetodoPago: Readonly<Record<string, string>> = etiquetas
