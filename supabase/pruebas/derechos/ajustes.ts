import { admin, administracion, type Derechos } from './Derechos.ts'

export const ajustes: Derechos = {
  tablas: {
    branches: {
      agregar: {
        pueden: administracion,
        con: { id: '30000000-0000-4000-8000-000000000002', slug: 'nueva' },
      },
      cambiar: administracion,
    },
    business_settings: { cambiar: admin },
    closure_days: { agregar: administracion, borrar: administracion },
    companies: { cambiar: admin },
  },
  funciones: {
    eliminar_sucursal: administracion,
    guardar_diseno_ticket: admin,
    // What the edge function that saves integrations asks first.
    integraciones_permitir: administracion,
    update_company_profile: administracion,
  },
}
