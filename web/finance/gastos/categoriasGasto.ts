import type { OpcionDeSelector } from '@/ui/Selector.tsx'

/** What a branch spends on, apart from wages and what comes back each month. */
export const categoriasGasto: readonly OpcionDeSelector<string>[] = [
  { valor: 'ingredients', etiqueta: 'Insumos de cocina' },
  { valor: 'supplies', etiqueta: 'Suministros' },
  { valor: 'repairs', etiqueta: 'Reparaciones' },
  { valor: 'equipment', etiqueta: 'Equipo y mobiliario' },
  { valor: 'transport', etiqueta: 'Transporte' },
  { valor: 'marketing', etiqueta: 'Marketing/Publicidad' },
  { valor: 'legal', etiqueta: 'Legal/Contable' },
  { valor: 'services', etiqueta: 'Servicios' },
  { valor: 'other', etiqueta: 'Otro' },
]

const DE_LA_ADMINISTRACION = ['ingredients', 'equipment']

/** What whoever runs a branch buys during the day. */
export const categoriasDelDia = categoriasGasto.filter(({ valor }) => !DE_LA_ADMINISTRACION.includes(valor))
