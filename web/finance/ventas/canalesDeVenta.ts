import type { VentaPorCanal } from '@/finance/ventas/VentasPeriodo.ts'

/** Where sales come from, in the order in which people see them. */
export const canalesDeVenta: readonly {
  readonly canal: VentaPorCanal['canal']
  readonly etiqueta: string
  readonly color: string
}[] = [
  { canal: 'mesa', etiqueta: 'Mesa', color: '#f97316' },
  { canal: 'mostrador', etiqueta: 'Mostrador (para llevar)', color: '#10b981' },
  { canal: 'web', etiqueta: 'Sitio web', color: '#3b82f6' },
  { canal: 'telefono', etiqueta: 'Teléfono (Call Center)', color: '#eab308' },
  { canal: 'bot', etiqueta: 'Bot (WA/IG)', color: '#8b5cf6' },
]
