import type { Accion } from './Encargo.ts'

export const accionesDePagos: Readonly<Record<string, Accion>> = {
  checkout_info: async () => ({ tarjeta_en_linea: false }),
}
