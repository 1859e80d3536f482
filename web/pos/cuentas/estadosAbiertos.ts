/** The states of an order that the kitchen or the cashier still has to do with. */
export const ESTADOS_ABIERTOS = ['pendiente', 'preparando', 'preparado'] as const
