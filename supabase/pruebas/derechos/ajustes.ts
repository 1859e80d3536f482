/*
 * Declares who may write a restaurant's own set-up, such as its branches, closure days and ticket
 * design.
 */
import { admin, administracion, type Derechos } from './Derechos.ts'

/**
 * The new branch takes the sample row with another id and slug; writes with a bare list use the
 * sample as it stands.
 */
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
    cambiar_pagina_de_sucursal: administracion,
    eliminar_sucursal: administracion,
    guardar_diseno_ticket: admin,
    // What the edge function that saves integrations asks first.
    integraciones_permitir: administracion,
    onboarding_guardar: { pueden: admin, con: { p_paso: 'menu' } },
    update_company_profile: administracion,
  },
}
