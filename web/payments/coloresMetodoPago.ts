import type { MetodoDeVenta } from '@/payments/MetodoPago.ts'

const colores: Record<MetodoDeVenta, string> = {
  efectivo: '#10b981',
  tarjeta: '#3b82f6',
  tarjeta_web: '#e2603f',
  transferencia: '#8b5cf6',
  app: '#f97316',
}

/** In charts each way to pay keeps its colour; others are grey. */
export const coloresMetodoPago: Readonly<Record<string, string>> = colores

export const COLOR_OTRO_METODO = '#888'
