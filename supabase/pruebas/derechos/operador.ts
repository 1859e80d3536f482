import type { Derechos } from './Derechos.ts'

// Whoever runs the platform belongs to no restaurant, and nobody of one may do any of this.
export const operador: Derechos = {
  tablas: {},
  funciones: {
    plataforma_admin_agregar: [],
    plataforma_admin_quitar: [],
    plataforma_verificar_dominio: [],
  },
}
