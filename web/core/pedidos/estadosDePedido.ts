import type { EtiquetasDeEstado } from '@/ui/ChipEstado.tsx'

/**
 * How far an order is, by its `status`. Green is what can be taken out of the kitchen, and nothing else is: it has to be
 * found at a glance, on every screen alike.
 */
export const estadosDePedido = {
  pendiente: { etiqueta: 'Pendiente', tono: 'alerta' },
  preparando: { etiqueta: 'Preparando', tono: 'info' },
  preparado: { etiqueta: 'Listo', tono: 'exito' },
  pagado: { etiqueta: 'Pagado', tono: 'neutro' },
  cancelado: { etiqueta: 'Cancelado', tono: 'peligro' },
} as const satisfies EtiquetasDeEstado

/** A table by what is ordered there; `lista`: the kitchen has finished all of it. */
export const estadosDeMesa = {
  libre: { etiqueta: 'Libre', tono: 'neutro' },
  ocupada: { etiqueta: 'Ocupada', tono: 'info' },
  lista: { etiqueta: 'Cocina lista', tono: 'exito' },
} as const satisfies EtiquetasDeEstado
